import './slider.css';

interface LevelSliderProps {
  readonly label: string;
  readonly value: number;
  readonly min?: number;
  readonly max?: number;
  readonly step?: number;
  readonly disabled?: boolean;
  onInput(value: number): void;
}

/** A level that a finger moves. */
export function LevelSlider({
  label,
  value,
  min = 0,
  max = 100,
  step = 1,
  disabled = false,
  onInput,
}: LevelSliderProps) {
  return (
    <div class={`level well ${disabled ? 'disabled' : ''}`} style={{ '--level': (value - min) / (max - min || 1) }}>
      <span class="level-fill" />
      <span class="level-cap" />
      <input
        type="range"
        aria-label={label}
        min={min}
        max={max}
        step={step}
        value={value}
        disabled={disabled}
        onInput={({ currentTarget }) => onInput(currentTarget.valueAsNumber)}
      />
    </div>
  );
}
