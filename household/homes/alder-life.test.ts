import { beforeEach, expect, it, vi } from 'vitest';
import type { Home } from '../home';
import { homeAtNoon } from '../home-at-noon';
import { liveAtAlderHouse } from './alder-life';

let home: Home;
beforeEach(() => {
  home = homeAtNoon();
  home.live();
  liveAtAlderHouse(home);
});

const valueAt = (id: number) => home.component(id)!.value;

it('greets who comes home, and guards the house when she leaves', () => {
  const pia = home.user('pia@alder.test')!;
  vi.advanceTimersByTime(12 * 60_000);
  expect(pia.at_home).toBe(true);
  expect(valueAt(132)).toEqual([true, true, true, true]);
  expect(home.data.notifications[0]).toMatchObject({ body: 'Pia Weld has come home.', archived: false });
  vi.advanceTimersByTime(12 * 60_000 + 11_000);
  expect([pia.at_home, valueAt(200)]).toEqual([false, 'armed']);
  vi.advanceTimersByTime(12 * 60_000);
  expect(valueAt(200)).toBe('disarmed');
});

it('goes to bed and gets up', () => {
  vi.advanceTimersByTime(11 * 3_600_000 + 120_000);
  expect([valueAt(108), valueAt(130), valueAt(140)]).toMatchObject(['night', 'locked', { position: 0 }]);
  vi.advanceTimersByTime(8 * 3_600_000);
  expect([valueAt(108), valueAt(140)]).toMatchObject(['home', { position: 100 }]);
});
