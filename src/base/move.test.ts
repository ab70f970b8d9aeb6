import { expect, it } from 'vitest';
import { moveAmongShown } from './move';

it.each([
  ['to the end, before what is hidden there', [1, 2, 3, 9], [1, 2, 3], 0, 2, [2, 3, 1, 9]],
  ['to the front, behind what is hidden there', [9, 1, 2, 3], [1, 2, 3], 2, 0, [9, 3, 1, 2]],
  ['past something hidden', [1, 9, 2, 3], [1, 2, 3], 0, 1, [9, 2, 1, 3]],
  ['alone', [1, 9], [1], 0, 0, [9, 1]],
  ['what has gone meanwhile', [1, 2], [1, 5, 2], 1, 0, [1, 2]],
])('moves %s', (_case, all, shown, from, to, result) => {
  expect(moveAmongShown(all, shown, from, to)).toEqual(result);
});
