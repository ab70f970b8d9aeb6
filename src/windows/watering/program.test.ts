import { expect, it } from 'vitest';
import { linesOf } from './program';

it('keeps each contour on its line, and gives free lines to new ones', () => {
  const steps = [['a', 'b'], ['b'], ['b', 'c', 'd'], ['d']].map((contours) => ({
    fromMinute: 0,
    toMinute: 1,
    contours,
  }));
  expect(linesOf(steps)).toEqual([
    ['a', 'b'],
    [undefined, 'b'],
    ['c', 'b', 'd'],
    [undefined, undefined, 'd'],
  ]);
});
