import { useLayoutEffect, useRef } from 'preact/hooks';
import { twoDigits } from '../base/time-text';
import './wheel.css';

interface WheelProps {
  readonly label: string;
  /** The wheel offers so many numbers from 0 on, round and round. */
  readonly count: number;
  readonly value: number;
  onChange(value: number): void;
}

const rounds = 5;

/** Chooses from a row of numbers with a turn of the finger; only the chosen one can be read. */
export function Wheel({ label, count, value, onChange }: WheelProps) {
  const wheel = useRef<HTMLDivElement>(null);
  const reported = useRef(value);
  const rows = Array.from({ length: count }, (_, at) => twoDigits(at));
  const rowHeight = () => wheel.current!.scrollHeight / (count * rounds);
  const turnTo = (next: number) => {
    wheel.current!.scrollTop = (count * Math.floor(rounds / 2) + next) * rowHeight();
  };

  useLayoutEffect(() => {
    if (reported.current !== value || !wheel.current!.scrollTop) turnTo(value);
    reported.current = value;
  }, [value]);

  const scrolled = () => {
    const row = Math.round(wheel.current!.scrollTop / rowHeight());
    const next = row % count;
    if (next !== reported.current) {
      reported.current = next;
      onChange(next);
    }
    // Long before an end is reached the wheel goes on from its middle, where it looks the same.
    if (row < count || row >= count * (rounds - 1)) turnTo(next);
  };
  const step = (by: number) => onChange((value + by + count) % count);

  return (
    <div
      class="wheel well"
      role="spinbutton"
      aria-label={label}
      aria-valuenow={value}
      aria-valuetext={rows[value]}
      tabIndex={0}
      onKeyDown={(event) => {
        const by = { ArrowUp: 1, ArrowDown: -1 }[event.key];
        if (!by) return;
        event.preventDefault();
        step(by);
      }}
      onWheel={(event) => {
        // One notch of a mouse would pass several rows, and some would never come up.
        if (Math.abs(event.deltaY) < rowHeight()) return;
        event.preventDefault();
        step(Math.sign(event.deltaY));
      }}
    >
      <div ref={wheel} class="wheel-rows" onScroll={scrolled}>
        {Array.from({ length: rounds }, (_, round) =>
          rows.map((row) => (
            <span key={`${round} ${row}`} class="A40B">
              {row}
            </span>
          )),
        )}
      </div>
    </div>
  );
}
