import { expect, it } from 'vitest';
import type { Period } from '../../hub/value-history';
import { axisFor, timeTitles, valueText } from './axis';

it.each([
  ['a quiet day', [23, 26], [24.5, 29], 20, { low: 22.25, high: 29.75 }, [23, 26, 29]],
  ['a steep one', [0, 12], [], 0, { low: -2, high: 14 }, [0, 4, 8, 12]],
  ['one between two steps', [0, 19], [], 0, { low: -2.5, high: 21.5 }, [0, 10, 20]],
  ['a flat one', [21, 21], [21], 20, { low: 20, high: 22 }, [20]],
])('has lines for %s', (_case, current, previous, base, ends, lines) => {
  const axis = axisFor(current, previous, base)!;
  expect(axis).toMatchObject(ends);
  expect(axis.lines).toEqual(lines);
});

it.each([
  ['far apart', [0, 0.3], [1000]],
  ['far from the limits', [65_535], [65_534.99]],
  ['broken', [Number.NaN, 1e300], [null]],
])('draws few lines for values that are %s', (_case, current, previous) => {
  expect(axisFor(current, previous, 20)!.lines.length).toBeLessThan(6);
});

it('has none without values', () => {
  expect(axisFor([null], undefined, 20)).toBeUndefined();
});

it('writes larger numbers with fewer decimals', () => {
  expect([25.5, 5, 250, 1250, -3].map(valueText)).toEqual(['25.50', '5.000', '250.0', '1250', '-3.00']);
});

it('has a line at zero, and none just below it', () => {
  expect(axisFor([-0.1, 1.1], undefined, 18)!.lines.map(valueText)).toEqual(['0.000', '0.400', '0.800', '1.200']);
});

const upTo = (last: number, first = 0) => Array.from({ length: last - first + 1 }, (_, at) => at + first);
const days = ['I', 'II', 'III', 'IV', 'V', 'VI', 'VII'];

it.each<[Period, (number | string)[], string]>([
  ['DAILY', upTo(24), '0 2 4 6 8 10 12 14 16 18 20 22 24h'],
  ['WEEKLY', days.flatMap((day) => [day, day, day, day]), 'I II III IV V VI VII'],
  ['WEEKLY', days, 'I II III IV V VI VII'],
  ['MONTHLY', upTo(31, 1), '1 3 5 7 9 11 13 15 17 19 21 23 25 27 29 31'],
])('names the times of a %s chart', (period, labels, titles) => {
  expect(timeTitles({ labels, data: [] }, period).map(({ text }) => text)).toEqual(titles.split(' '));
});
