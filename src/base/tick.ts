import { signal } from '@preact/signals';
import { platform } from '../platform/platform';

const seconds = signal(0);
let isRunning = false;

/**
 * The time in seconds, for texts that age. One timer serves them all; whoever reads it in a `useComputed` is drawn
 * anew only when his text reads differently.
 */
export function nowInSeconds(): number {
  if (!isRunning) {
    isRunning = true;
    const turn = () => {
      seconds.value = platform.clock.now() / 1000;
      platform.clock.after(1000, turn);
    };
    turn();
  }
  return seconds.value;
}
