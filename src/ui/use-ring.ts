import { useRef } from 'preact/hooks';
import { angleAt, distanceAt, isInGap, type Ring, shareAt } from './ring';

interface RingOptions {
  readonly ring: Ring;
  /** Where a finger counts, of half the width: from the inner edge to the outer. */
  readonly band: readonly [inner: number, outer: number];
  /** A touch below, between the two ends, takes the nearer of them. */
  readonly takesGap?: boolean;
  /** While the finger is on the ring. */
  onMove(share: number): void;
  onEnd(): void;
  /** The system took the finger away. */
  onCancel(): void;
}

/** A finger that went so far at once has crossed the gap, or the middle. */
const longestStep = 0.5;

/** Lets a finger follow a ring. The page stays still meanwhile: see `touch-action` of what these are spread on. */
export function useRing({ ring, band: [inner, outer], takesGap = false, onMove, onEnd, onCancel }: RingOptions) {
  const touch = useRef<{ id: number; share: number } | undefined>(undefined);
  const isIts = ({ pointerId }: PointerEvent) => touch.current?.id === pointerId;
  const end = (run: () => void) => (event: PointerEvent) => {
    if (!isIts(event)) return;
    touch.current = undefined;
    run();
  };
  return {
    onPointerDown(event: PointerEvent & { currentTarget: HTMLElement }) {
      const { currentTarget, pointerId, button, clientX, clientY } = event;
      if (button !== 0 || touch.current) return;
      const box = currentTarget.getBoundingClientRect();
      const distance = distanceAt(box, clientX, clientY);
      const angle = angleAt(box, clientX, clientY);
      if (distance < inner || distance > outer || (!takesGap && isInGap(ring, angle))) return;
      currentTarget.setPointerCapture(pointerId);
      touch.current = { id: pointerId, share: shareAt(ring, angle) };
      onMove(touch.current.share);
    },
    onPointerMove(event: PointerEvent & { currentTarget: HTMLElement }) {
      if (!isIts(event)) return;
      const box = event.currentTarget.getBoundingClientRect();
      const share = shareAt(ring, angleAt(box, event.clientX, event.clientY));
      if (Math.abs(share - touch.current!.share) > longestStep) return;
      touch.current!.share = share;
      onMove(share);
    },
    onPointerUp: end(onEnd),
    onPointerCancel: end(onCancel),
  };
}
