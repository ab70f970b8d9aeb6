import { expect, it } from 'vitest';
import { angleAt, isInGap, shareAt, shareOf, valueAt } from './ring';

const ring = { from: 150, over: 240 };

it.each([
  ['right', 1.1, 0.5, 0],
  ['below', 0.5, 1.1, 90],
  ['left', -0.1, 0.5, 180],
  ['above', 0.5, -0.1, 270],
])('finds what is %s', (_side, x, y, angle) => {
  expect(angleAt({ x, y })).toBe(angle);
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
  const steps = { min: 5, max: 35, step: 0.5 };
  for (let value = 5; value <= 35; value += 0.5) expect(valueAt(shareOf(value, 5, 35), steps)).toBe(value);
  expect(valueAt(shareOf(200, 5, 35), steps)).toBe(35);
  expect(shareOf(5, 5, 5)).toBe(0);
});
