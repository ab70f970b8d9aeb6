import { expect, it } from 'vitest';
import { lastChangeTime } from './age';

it.each([
  [45, '45 sec ago'],
  [59.4, '59 sec ago'],
  [59.6, '1 min ago'],
  [600, '10 min ago'],
  [1799, '30 min ago'],
  [1800, '1 hours ago'],
  [35.98 * 3600, '36 hours ago'],
  [36 * 3600, '2 days ago'],
  [-45, '45 sec ago'],
  [-0.9, '0 sec ago'],
])('%d seconds read "%s"', (age, text) => {
  expect(lastChangeTime(1000, 1000 + age)).toBe(text);
});
