import { Model } from '../base/model';
import { platform } from '../platform/platform';

const secondsBetweenSends = 10;

/**
 * A setting that the user edits as a whole. It follows the hub as long as there is nothing of his to be sent; what he
 * changes is sent after a while, and at once when he is done, however he leaves.
 */
export class EditedSetting<T> extends Model {
  value: T;
  readonly #send: (value: T) => void;
  #known: string;

  constructor(value: T, send: (value: T) => void) {
    super();
    this.value = value;
    this.#known = JSON.stringify(value);
    this.#send = send;
  }

  override start() {
    this.every(secondsBetweenSends * 1000, () => this.#sendChanges());
    // Out of sight the app may never get another turn.
    this.own(platform.life.listen((event) => event === 'hidden' && this.#sendChanges()));
  }

  /** Takes what the hub has, unless the user has changed something meanwhile. */
  follow(live: T) {
    if (JSON.stringify(this.value) !== this.#known) return;
    const text = JSON.stringify(live);
    if (text === this.#known) return;
    this.#known = text;
    this.value = live;
  }

  override dispose() {
    this.#sendChanges();
    super.dispose();
  }

  #sendChanges() {
    const text = JSON.stringify(this.value);
    if (text === this.#known) return;
    this.#known = text;
    this.#send(this.value);
  }
}
