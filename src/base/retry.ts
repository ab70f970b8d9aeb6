import { platform } from '../platform/platform';

/** Waits on the app's clock. Rejects at once when the signal ends what it waited for. */
export function wait(delayMs: number, signal?: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    if (signal?.aborted) return reject(signal.reason);
    const ended = () => {
      stop();
      reject(signal?.reason);
    };
    const stop = platform.clock.after(delayMs, () => {
      signal?.removeEventListener('abort', ended);
      resolve();
    });
    signal?.addEventListener('abort', ended, { once: true });
  });
}

/** What is left of some time that began then. A clock that was set back meanwhile makes it no longer. */
export const restOf = (durationMs: number, beganMs: number) =>
  Math.min(durationMs, beganMs + durationMs - platform.clock.now());

interface Retries {
  readonly tries: number;
  readonly pauseMs: number;
  readonly signal?: AbortSignal;
}

/** Asks again after each failure. `isLast` lets a request stay silent until its last try. */
export async function retry<T>(
  { tries, pauseMs, signal }: Retries,
  request: (isLast: boolean) => Promise<T>,
): Promise<T> {
  for (let left = tries - 1; left > 0; left--) {
    try {
      return await request(false);
    } catch {
      await wait(pauseMs, signal);
    }
  }
  return request(true);
}
