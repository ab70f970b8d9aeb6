import { wait } from '../base/retry';
import { platform } from '../platform/platform';

/** Ends whatever still works for a home that is no longer open. Nobody has to handle it. */
export class HomeClosed extends Error {
  override readonly name = 'HomeClosed';
}

/**
 * One opening of one home. Whatever works for the home waits through it, and so ends by itself when the home is left:
 * a late answer of one home never reaches the next.
 */
export class HomeScope {
  readonly uid: string;
  readonly #life = new AbortController();

  constructor(uid: string) {
    this.uid = uid;
  }

  /** Aborted when the home is left. */
  get signal() {
    return this.#life.signal;
  }

  isOpen() {
    return !this.signal.aborted;
  }

  close() {
    this.#life.abort(new HomeClosed());
  }

  /** A part of this opening that can end before it, and ends with it. */
  part(): HomeScope {
    const part = new HomeScope(this.uid);
    const close = () => part.close();
    if (!this.isOpen()) close();
    this.signal.addEventListener('abort', close, { once: true, signal: part.signal });
    return part;
  }

  /** The result of some work, if the home is still open by then. */
  async still<T>(work: Promise<T>): Promise<T> {
    try {
      return await work;
    } finally {
      this.signal.throwIfAborted();
    }
  }

  wait(delayMs: number) {
    return wait(delayMs, this.signal);
  }

  /** Starts work that nobody waits for. */
  background(place: string, work: () => Promise<unknown>) {
    work().catch((error) => {
      if (this.isOpen() && !(error instanceof HomeClosed)) platform.crashReports.report(error, place);
    });
  }
}
