import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { runCommand } from './commands';
import { componentHistory } from './history';
import { Home } from './home';
import { alderHouse } from './homes/alder';

let home: Home;
beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-03-02T12:20:00') });
  home = new Home(alderHouse(Date.now() / 1000));
});
afterEach(() => {
  home.close();
  vi.useRealTimers();
});

const ask = (id: number, query: string): unknown =>
  componentHistory(home, home.component(id)!, new URLSearchParams(query));
interface Page {
  next: string | null;
  results: { id: number; date: number; user: string | null; value: unknown }[];
}

it('remembers who did what, and never tells it otherwise', () => {
  const mira = home.user('mira@alder.test')!;
  const before = (ask(101, 'type=value') as Page).results;
  vi.advanceTimersByTime(60_000);
  runCommand(home, mira, 101, 'turn_off', []);
  const first = ask(101, 'type=value&page=1') as Page;
  expect(first.results[0]).toMatchObject({ user: 'Mira Tolvan', value: false, date: home.component(101)!.last_change });
  expect(first.results.slice(1)).toEqual(before.slice(0, -1));
  const second = ask(101, 'type=value&page=2') as Page;
  expect(second.results[0]!.date).toBeLessThan(first.results.at(-1)!.date);
});

it('tells of a way once, however many steps it has', () => {
  runCommand(home, home.user('mira@alder.test')!, 140, 'open', []);
  vi.advanceTimersByTime(60_000);
  const [now, before] = (ask(140, 'type=value') as Page).results;
  expect([now, before]).toMatchObject([{ user: 'Mira Tolvan', value: { position: 100 } }, { value: { position: 57 } }]);
});

it('draws a measured value up to what it is now', () => {
  home.change(110, { value: 19.2 });
  vi.advanceTimersByTime(3_600_000);
  const midnight = new Date('2026-03-02T00:00:00').getTime() / 1000;
  const [series] = ask(110, `interval=day&start_from=${midnight}`) as [{ data: (number | null)[] }];
  expect(series.data[13]).toBe(19.2);
  expect(series.data[14]).toBeNull();
  for (const value of series.data.slice(0, 13)) expect(Math.abs(value! - 20.6)).toBeLessThan(5);
});
