import { batch, type ReadonlySignal, type Signal, useSignal } from '@preact/signals';
import type { RefObject } from 'preact';
import { useEffect } from 'preact/hooks';

const places = new WeakMap<Element, Signal<boolean>>();

/** One for all: each by itself would look at the page in every frame. */
let observer: IntersectionObserver | undefined;

const look = (entries: readonly IntersectionObserverEntry[]) =>
  batch(() => {
    for (const { target, isIntersecting } of entries) places.get(target)!.value = isIntersecting;
  });

/** Whether something can be seen now. What is scrolled away need not follow the time. */
export function useInSight(place: RefObject<Element | null>): ReadonlySignal<boolean> {
  const isInSight = useSignal(false);
  useEffect(() => {
    const element = place.current!;
    places.set(element, isInSight);
    observer ??= new IntersectionObserver(look);
    observer.observe(element);
    return () => observer?.unobserve(element);
  }, []);
  return isInSight;
}
