/** An open ring that takes a value. Angles are degrees clockwise, 0 is at the right. */
export interface Ring {
  readonly from: number;
  readonly over: number;
}

interface Box {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

export function angleAt({ left, top, width, height }: Box, x: number, y: number): number {
  const degrees = (Math.atan2(y - top - height / 2, x - left - width / 2) * 180) / Math.PI;
  return (degrees + 360) % 360;
}

/** The point at an angle, around a middle of 0 0, as a drawing's path has it. */
export function pointAt(radius: number, degrees: number): string {
  const angle = (degrees * Math.PI) / 180;
  return `${(Math.cos(angle) * radius).toFixed(2)} ${(Math.sin(angle) * radius).toFixed(2)}`;
}

/** How far a point lies from the middle, of half the width. */
export const distanceAt = ({ left, top, width, height }: Box, x: number, y: number) =>
  Math.hypot(x - left - width / 2, y - top - height / 2) / (width / 2);

/** How far along the ring an angle is, from 0 to 1; in the gap it is the nearer end. */
export function shareAt({ from, over }: Ring, angle: number): number {
  const along = (angle - from + 360) % 360;
  if (along <= over) return along / over;
  return along < over + (360 - over) / 2 ? 1 : 0;
}

export const isInGap = ({ from, over }: Ring, angle: number) => (angle - from + 360) % 360 > over;

/** Between two ends, whichever way the value goes outside them. */
export const shareOf = (value: number, min: number, max: number) =>
  max > min ? Math.min(1, Math.max(0, (value - min) / (max - min))) : 0;

/** The value at a share of the way, in steps of `step`, so that it reads the same wherever it is shown. */
export function valueAt(share: number, min: number, max: number, step: number): number {
  const value = Math.round((min + (max - min) * share) / step) * step;
  return Number(Math.min(max, Math.max(min, value)).toFixed(6));
}
