import { beforeEach, expect, it, vi } from 'vitest';
import type { Home } from '../../../household/home';
import { homeAtNoon } from '../../../household/home-at-noon';

let home: Home;
const garden = 190;

beforeEach(() => {
  home = homeAtNoon();
  home.live();
});

const now = () => {
  const { value, meta } = home.component(garden)!;
  const openValves = [191, 192, 193, 194].filter((id) => home.component(id)!.value);
  return { ...(value as object), ...(meta as object), openValves };
};
const pass = (minutes: number) => vi.advanceTimersByTime(minutes * 60_000);

it('waters step by step, and closes everything at the end', () => {
  expect(now()).toMatchObject({ program_progress: 16, openValves: [191, 192] });
  pass(9);
  expect(now()).toMatchObject({ program_progress: 25, openValves: [192] });
  pass(69 - 25);
  expect(now()).toMatchObject({ status: 'stopped', program_progress: 0, openValves: [] });
});

it('pauses, goes on from there, and is moved without being started', () => {
  home.run(garden, 'pause');
  pass(5);
  expect(now()).toMatchObject({ status: 'paused_program', program_progress: 16, openValves: [] });
  home.run(garden, 'set_program_progress', [30, false]);
  expect(now()).toMatchObject({ status: 'paused_program', program_progress: 30, openValves: [] });
  home.run(garden, 'set_program_progress', [30]);
  pass(1);
  expect(now()).toMatchObject({ status: 'running_program', program_progress: 31, openValves: [192] });
});

it('works its programme out again from new runtimes, and keeps what it knows of a contour', () => {
  home.run(garden, 'contours_update', [
    [
      { uid: 'c64Twc', runtime: 10 },
      { uid: 'MwdL8y', runtime: 40 },
    ],
  ]);
  expect(home.component(garden)!.config).toMatchObject({
    contours: [{ name: 'Lawn', switch: 192, runtime: 10 }, { name: 'Trees' }],
    program: {
      duration: 40,
      flow: [
        { minute: 0, contours: ['c64Twc', 'MwdL8y'] },
        { minute: 10, contours: ['MwdL8y'] },
        { minute: 41, contours: [] },
      ],
    },
  });
  expect(now()).toMatchObject({ openValves: [191] });
});

it('starts by its schedule', () => {
  home.run(garden, 'reset');
  home.run(garden, 'schedule_update', [{ mode: 'daily', daily: ['6:05', '16:00'] }]);
  const four = new Date('2026-03-02T16:00').getTime() / 1000;
  expect(now()).toMatchObject({ next_run: four });
  pass(4 * 60 + 3);
  expect(now()).toMatchObject({ status: 'running_program', program_progress: 3, last_run: four });
  expect(now()).toMatchObject({ next_run: new Date('2026-03-03T06:05').getTime() / 1000 });
  home.run(garden, 'schedule_update', [{ mode: 'off' }]);
  expect(now()).toMatchObject({ next_run: null });
});
