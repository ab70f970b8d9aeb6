import { beforeEach, expect, it, vi } from 'vitest';
import { runCommand } from './commands';
import { changesOf, graphOf } from './history';
import type { Home } from './home';
import { homeAtNoon } from './home-at-noon';

let home: Home;
beforeEach(() => {
  home = homeAtNoon();
});

const past = (id: number) => changesOf(home, home.component(id)!, 'value') as { date: number }[];

it('remembers who did what, and never tells it otherwise', () => {
  const mira = home.user('mira@alder.test')!;
  const before = past(101);
  vi.advanceTimersByTime(60_000);
  runCommand(home, mira, 101, 'turn_off', []);
  const [now, ...earlier] = past(101);
  expect(now).toMatchObject({ user: 'Mira Tolvan', value: false, date: home.component(101)!.last_change });
  expect(earlier).toEqual(before);
  expect(before).toEqual(before.toSorted((one, other) => other.date - one.date));
});

it('tells of a way once, however many steps it has', () => {
  runCommand(home, home.user('mira@alder.test')!, 140, 'open', []);
  vi.advanceTimersByTime(60_000);
  const [now, before] = past(140);
  expect([now, before]).toMatchObject([{ user: 'Mira Tolvan', value: { position: 100 } }, { value: { position: 57 } }]);
});

it('draws a measured value up to what it is now', () => {
  vi.advanceTimersByTime(1_200_000);
  home.change(110, { value: 19.2 });
  vi.advanceTimersByTime(3_600_000);
  const midnight = new Date('2026-03-02T00:00:00').getTime() / 1000;
  const [series] = graphOf(home, home.component(110)!, 'day', midnight) as [{ data: (number | null)[] }];
  expect(series.data[13]).toBe(19.2);
  expect(series.data[14]).toBeNull();
  for (const value of series.data.slice(0, 13)) expect(Math.abs(value! - 20.6)).toBeLessThan(5);
});
