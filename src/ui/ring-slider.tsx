import { useRef, useState } from 'preact/hooks';
import { Icon } from './icon';
import { PushKey } from './keys';
import { pointAt, shareOf, valueAt } from './ring';
import './ring-slider.css';
import { TickRing } from './tick-ring';
import { useRing } from './use-ring';

const ring = { from: 150, over: 240 };
const step = 0.5;
/** How far a finger goes up or down in the middle for one step. */
const pixelsAStep = 10;

const radius = 38.6;
const arc = `M${pointAt(radius, ring.from)}A${radius} ${radius} 0 1 1 ${pointAt(radius, ring.from + ring.over)}`;

interface RingSliderProps {
  readonly label: string;
  readonly min: number;
  readonly max: number;
  readonly value: number;
  /** The user has let go, or taken a step. What is shown then is what is reported. */
  onChange(value: number): void;
}

/** A value on an open ring, in half steps. A new value from outside is taken when no finger is on it. */
export function RingSlider({ label, min, max, value, onChange }: RingSliderProps) {
  const [held, setHeld] = useState<number>();
  const shown = held ?? value;
  const share = shareOf(shown, min, max);
  const take = (next: number) => {
    setHeld(undefined);
    if (next !== value) onChange(next);
  };
  const finger = useRing({
    ring,
    band: [0.5, 1],
    onMove: (along) => setHeld(valueAt(along, min, max, step)),
    onEnd: () => take(shown),
    onCancel: () => setHeld(undefined),
  });
  const stepBy = (steps: number) => Math.min(max, Math.max(min, (Math.round(shown / step) + steps) * step));
  return (
    <div class="ring-slider" {...finger}>
      <span class="well" />
      <TickRing ticks={51} lit={Math.round(share * 51)} from={ring.from} over={ring.over} inner={46.8} />
      <svg viewBox="-50 -50 100 100" aria-hidden="true" focusable="false" style={{ '--share': share }}>
        <linearGradient id="ring-light" y1="1" x2="0">
          <stop />
          <stop offset="1" />
        </linearGradient>
        <path class="ring-track" d={arc} />
        <path class="ring-arc glow" d={arc} pathLength={1} stroke-dasharray={`${share} 2`} />
        <path class="ring-arc" d={arc} pathLength={1} stroke-dasharray={`${share} 2`} />
        <circle class="ring-dot" r={1.9} transform={`translate(${pointAt(radius, ring.from + share * ring.over)})`} />
      </svg>
      <div class="plate ring-disc">
        <PushKey label={`${label}: more`} round small onClick={() => take(stepBy(1))}>
          <Icon name="caret-up" weight="bold" />
        </PushKey>
        <Middle
          text={shown.toFixed(1)}
          label={label}
          move={(steps) => setHeld(stepBy(steps))}
          end={() => take(shown)}
        />
        <PushKey label={`${label}: less`} round small onClick={() => take(stepBy(-1))}>
          <Icon name="caret-down" weight="bold" />
        </PushKey>
      </div>
    </div>
  );
}

interface MiddleProps {
  readonly text: string;
  readonly label: string;
  move(steps: number): void;
  end(): void;
}

/** The value in words, which a finger can push up and down. */
function Middle({ text, label, move, end }: MiddleProps) {
  const last = useRef<number | undefined>(undefined);
  const stop = () => {
    if (last.current !== undefined) end();
    last.current = undefined;
  };
  return (
    <output
      class="A78BI"
      aria-label={label}
      onPointerDown={(event) => {
        event.currentTarget.setPointerCapture(event.pointerId);
        last.current = event.clientY;
      }}
      onPointerMove={({ clientY }) => {
        if (last.current === undefined) return;
        const steps = Math.trunc((last.current - clientY) / pixelsAStep);
        if (!steps) return;
        last.current -= steps * pixelsAStep;
        move(steps);
      }}
      onPointerUp={stop}
      onPointerCancel={stop}
    >
      {text}°
    </output>
  );
}
