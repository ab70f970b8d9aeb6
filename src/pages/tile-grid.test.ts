import { expect, it } from 'vitest';
import { placeInOrder } from './tile-grid';

const small = { width: 2, height: 1 };
const tall = { width: 2, height: 2 };
const wide = { width: 4, height: 1 };

it.each([
  ['stays while it is nearest to its own place', [small, small, small], 0, [0.9, 0.4], 0],
  ['goes beside its neighbour', [small, small, small], 0, [1.1, 0.4], 1],
  ['goes to the end, however far below that is held', [small, small, small], 0, [0, 9], 2],
  ['goes into the gap beside a tall one', [tall, small, wide, small, small], 4, [2, 1], 2],
  ['is left in such a gap when it was only lifted', [tall, wide, small], 2, [2, 0.1], 2],
  ['takes a whole row only after what stands before it', [small, small, small, wide], 3, [0, 1], 2],
] as const)('a tile %s', (_case, sizes, from, [left, top], index) => {
  expect(placeInOrder(sizes, from, left, top, 4)).toBe(index);
});

it('finds a place also for what is wider than the grid', () => {
  expect(placeInOrder([small, wide], 1, 0, 0, 2)).toBe(0);
});
