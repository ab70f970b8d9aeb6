import { expect, it } from 'vitest';
import type { Irrigation } from './irrigation';
import { nextRunText, sweepOf } from './watering';

it.each([
  [46, 69, 188],
  [0, 69, 0],
  [72, 69, 294],
  [1e9, 69, 360],
  [5, 0, 0],
])('at minute %i of %i the ring stands at %i degrees', (progressMinutes, durationMinutes, degrees) => {
  expect(Math.round(sweepOf({ progressMinutes, durationMinutes } as Irrigation))).toBe(degrees);
});

it('writes when it runs next, with the hour after midnight as the 24th', () => {
  const at = (time: string) => nextRunText(new Date(time).getTime() / 1000);
  expect(at('2026-03-02T00:30')).toBe('I, 24:30');
  expect(at('2026-03-08T06:05')).toBe('VII, 06:05');
  expect(nextRunText(undefined)).toBe('None');
});
