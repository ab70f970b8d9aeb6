import { vi } from 'vitest';

/** For tests: what is watched for coming into sight, each with the way to tell that it did, or that it left. */
export function fakeSight() {
  const watched = new Map<Element, (isIntersecting: boolean) => void>();
  class Observer {
    readonly look: (entries: object[]) => void;
    constructor(look: (entries: object[]) => void) {
      this.look = look;
    }
    observe = (target: Element) => watched.set(target, (isIntersecting) => this.look([{ target, isIntersecting }]));
    unobserve = (target: Element) => watched.delete(target);
    disconnect = () => watched.clear();
  }
  vi.stubGlobal('IntersectionObserver', Observer);
  return watched;
}
