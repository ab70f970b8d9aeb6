import { expect, it } from 'vitest';
import { readingText, readingUnits, wholeAndDecimal } from './readings';

it.each([
  [21.57, '21', '.5'],
  [7, '7', '.0'],
  [-3.25, '-3', '.2'],
  [-12.5, '-12', ''],
  [832, '832', ''],
  [0.00000035, '0', '.0'],
])('a window shows %d as "%s" and "%s"', (value, whole, decimal) => {
  expect(wholeAndDecimal(value)).toEqual([whole, decimal]);
});

it.each([
  [21.46, 'C', '21.5°'],
  [24.3, 'ᴼ C', '24.3°'],
  [20, '°C', '20.0°C'],
  [0, '%', '0.0%'],
  [-0.04, 'celsius', '0.0°'],
  [1013.25, 'mbar', '1013mba'],
  [-100, undefined, '-100'],
  [true, undefined, 'ON'],
  [false, null, 'OFF'],
  [null, 'W', '--W'],
])('a list shows %s with units %s as "%s"', (value, units, text) => {
  expect(readingText(value) + readingUnits(units)).toBe(text);
});
