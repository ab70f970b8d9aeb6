import { expect, it } from 'vitest';
import { columnCount, menuPlace } from './popup-menu';

it('arranges the entries in few rows', () => {
  expect([1, 2, 3, 4, 5, 6, 7, 9].map(columnCount)).toEqual([1, 2, 3, 2, 3, 3, 4, 4]);
});

it.each([
  ['in the middle', { left: 150, top: 400 }, { left: 50, top: 265, isBelow: false }],
  ['at the top', { left: 150, top: 100 }, { left: 50, top: 205, isBelow: true }],
  ['at the left edge', { left: 0, top: 400 }, { left: 10, top: 265, isBelow: false }],
  ['at the right edge', { left: 300, top: 400 }, { left: 90, top: 265, isBelow: false }],
])('hangs %s of the screen', (_case, at, place) => {
  const anchor = { ...at, width: 100, height: 100 };
  expect(menuPlace(anchor, { width: 300, height: 130 }, { left: 0, right: 400 })).toMatchObject(place);
});
