import { useRef } from 'preact/hooks';
import { angleAt, distanceAt, isClosed, isInGap, type Ring, shareAt } from './ring';
import { type FingerOptions, useFinger } from './use-finger';

interface RingOptions extends Pick<FingerOptions, 'onEnd' | 'onCancel'> {
  readonly ring: Ring;
  /** Where a finger counts, of half the width: from the inner edge to the outer. */
  readonly band: readonly [inner: number, outer: number];
  /** A touch below, between the two ends, takes the nearer of them. */
  readonly takesGap?: boolean;
  /** While the finger is on the ring. */
  onMove(share: number): void;
}

/** A finger that went so far at once has crossed the gap, or the middle. */
const longestStep = 0.5;

/** Lets a finger follow a ring, which fills a square. */
export function useRing({ ring, band: [inner, outer], takesGap = false, onMove, onEnd, onCancel }: RingOptions) {
  const last = useRef(0);
  return useFinger({
    accepts(place) {
      const distance = distanceAt(place);
      return distance >= inner && distance <= outer && (takesGap || !isInGap(ring, angleAt(place)));
    },
    onMove(place, from) {
      const share = shareAt(ring, angleAt(place));
      if (place !== from && !isClosed(ring) && Math.abs(share - last.current) > longestStep) return;
      last.current = share;
      onMove(share);
    },
    onEnd,
    onCancel,
  });
}
