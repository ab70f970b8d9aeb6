import type { JsonRecord } from '../base/values';

type Step = (record: JsonRecord) => boolean;

/**
 * What a record has still to follow. After several quick taps it may be as the last one wants it, and still follow
 * those before.
 */
export class Steps {
  readonly #toCome: Step[] = [];
  #seen: JsonRecord;

  constructor(record: JsonRecord) {
    this.#seen = record;
  }

  get areDone() {
    return !this.#toCome.length;
  }

  add(step: Step) {
    this.#toCome.push(step);
  }

  /** That one will never come. */
  drop(step: Step) {
    if (this.#toCome.includes(step)) this.#toCome.splice(this.#toCome.indexOf(step), 1);
  }

  /** Nothing more will be told of those before the last. */
  dropAllButLast() {
    this.#toCome.splice(0, this.#toCome.length - 1);
  }

  /** No other is to come before it. */
  isNext(step: Step) {
    return this.#toCome[0] === step;
  }

  /** Takes one after the other, but all at once that ask for the same. */
  follow(record: JsonRecord) {
    const steps = this.#toCome;
    let at = steps.findIndex((isTaken) => isTaken(record) && !isTaken(this.#seen));
    for (; steps[at]?.(record); at = 0) steps.splice(0, at + 1);
    this.#seen = record;
  }
}
