import { signal } from '@preact/signals';
import type { Clock } from '../platform/clock';
import { platform } from '../platform/platform';

const seconds = signal(0);
let running: Clock | undefined;

/**
 * The time in seconds, for texts that age. One timer serves them all; whoever reads it in a `useComputed` is drawn
 * anew only when his text reads differently.
 */
export function nowInSeconds(): number {
  const { clock } = platform;
  if (running !== clock) {
    running = clock;
    const turn = () => {
      seconds.value = clock.now() / 1000;
      clock.after(1000, turn);
    };
    turn();
  }
  return seconds.value;
}
