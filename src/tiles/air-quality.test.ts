import { expect, it } from 'vitest';
import { airLevel } from './air-quality';

it.each([
  [
    'a number',
    [
      ['CO2', 640, 'ppm'],
      ['AQI (UBA)', 2, ''],
    ],
    2,
  ],
  ['a text', [['AQI (UBA)', '3']], 3],
  [
    'two of them',
    [
      ['AQI (UBA)', 1],
      ['AQI (UBA)', 4],
    ],
    1,
  ],
  ['more than there is', [['AQI (UBA)', 9]], 5],
  ['no index', [['TVOC', 120, 'ppb'], null], undefined],
])('%s gives a level', (_case, value, level) => {
  expect(airLevel(value)).toBe(level);
});
