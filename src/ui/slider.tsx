import { useState } from 'preact/hooks';
import { shareOf, valueAt } from './ring';
import './slider.css';
import { useFinger } from './use-finger';

interface LevelSliderProps {
  readonly label: string;
  readonly value: number;
  readonly min?: number;
  readonly max?: number;
  readonly step?: number;
  readonly disabled?: boolean;
  /** Where the finger has it, for whatever else shows the level; nothing when the finger has gone. */
  onHold?(value: number | undefined): void;
  /** The user has tapped, has let go, or has pressed a key. */
  onChange(value: number): void;
}

/** A level that a finger moves. A new value from outside is taken when no finger is on it. */
export function LevelSlider(props: LevelSliderProps) {
  const { label, value, min = 0, max = 100, step = 1, disabled = false, onHold, onChange } = props;
  const [held, setHeld] = useState<number>();
  const shown = held ?? value;
  const hold = (level?: number) => {
    setHeld(level);
    onHold?.(level);
  };
  const finger = useFinger({
    onMove: ({ x }) => hold(valueAt(x, { min, max, step })),
    onEnd() {
      hold();
      onChange(shown);
    },
    onCancel: () => hold(),
  });
  return (
    <div class="level well" style={{ '--place': shareOf(shown, min, max) }}>
      {!disabled && (
        <>
          <span class="level-fill" />
          <span class="knob-way" {...finger}>
            <span class="level-cap" />
          </span>
        </>
      )}
      {/* For the keyboard, and for those who can't see. */}
      <input
        type="range"
        aria-label={label}
        min={min}
        max={max}
        step={step}
        value={shown}
        disabled={disabled}
        onInput={({ currentTarget }) => onChange(currentTarget.valueAsNumber)}
      />
    </div>
  );
}
