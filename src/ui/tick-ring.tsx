import { pointAt } from './ring';
import './tick-ring.css';

interface TickRingProps {
  readonly ticks: number;
  /** Up to which of them they are lit. */
  readonly lit?: number;
  /** How many before those stay dark. */
  readonly dark?: number;
  /** Where the first stands and how far it is to the last, in degrees clockwise; 0 is at the right. */
  readonly from: number;
  readonly over: number;
  /** Where the lines begin, of 50. */
  readonly inner?: number;
}

const outer = 48;

const line = (degrees: number, inner: number) => `M${pointAt(inner, degrees)}L${pointAt(outer, degrees)}`;

/** Short lines around a control, like the marks of a dial. */
export function TickRing({ ticks, lit = 0, dark = 0, from, over, inner = 38.5 }: TickRingProps) {
  const lines = Array.from({ length: ticks }, (_, at) => line(from + (over / (ticks - 1)) * at, inner));
  return (
    <svg class="tick-ring" viewBox="-50 -50 100 100" aria-hidden="true" focusable="false">
      <path d={[...lines.slice(0, dark), ...lines.slice(lit)].join('')} />
      <path class="lit" d={lines.slice(dark, lit).join('')} />
    </svg>
  );
}
