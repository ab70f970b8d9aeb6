import { expect, it } from 'vitest';
import { colourOfHsv, hsvOf } from './colours';

it.each([
  ['#99cc66', 90, 50, 80],
  ['#cc9966', 30, 50, 80],
  ['#ff0000', 360, 100, 100],
  ['#048004', 120, 97, 50],
  ['#000000', 0, 0, 0],
  ['#0000ff', 240, 100, 100],
  ['#ff00ff', 300, 100, 100],
])('%s stands at %d° on the wheel', (colour, hue, saturation, value) => {
  expect(colourOfHsv({ hue, saturation, value })).toBe(colour);
  expect(hsvOf(colour)).toEqual({ hue: hue % 360, saturation, value });
});
