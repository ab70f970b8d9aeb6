import { expect, it } from 'vitest';
import { angleAt, isInGap, shareAt, shareOf, valueAt } from './ring';

const ring = { from: 150, over: 240 };

it.each([
  ['right', 110, 50, 0],
  ['below', 50, 110, 90],
  ['left', -10, 50, 180],
  ['above', 50, -10, 270],
])('finds what is %s', (_side, x, y, angle) => {
  expect(angleAt({ left: 0, top: 0, width: 100, height: 100 }, x, y)).toBe(angle);
});

it.each([
  [150, 0, false],
  [270, 0.5, false],
  [30, 1, false],
  [80, 1, true],
  [100, 0, true],
])('has at %d degrees come to %d', (angle, share, gap) => {
  expect(shareAt(ring, angle)).toBeCloseTo(share);
  expect(isInGap(ring, angle)).toBe(gap);
});

it('keeps every half degree there and back', () => {
  for (let value = 5; value <= 35; value += 0.5) expect(valueAt(shareOf(value, 5, 35), 5, 35, 0.5)).toBe(value);
  expect(valueAt(shareOf(200, 5, 35), 5, 35, 0.5)).toBe(35);
  expect(shareOf(5, 5, 5)).toBe(0);
});
