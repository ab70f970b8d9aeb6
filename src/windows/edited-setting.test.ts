import { beforeEach, expect, it } from 'vitest';
import { fakePlatform } from '../platform/fake';
import { EditedSetting } from './edited-setting';

let world: ReturnType<typeof fakePlatform>;
let sent: unknown[];
let setting: EditedSetting<{ target: number }>;

beforeEach(() => {
  world = fakePlatform();
  sent = [];
  setting = new EditedSetting({ target: 20 }, (value) => sent.push(value));
  setting.start();
});

it('sends a change after a while, and what was undone not at all', async () => {
  setting.value = { target: 21 };
  setting.value = { target: 20 };
  await world.clock.turn(10_000);
  setting.value = { target: 22 };
  await world.clock.turn(9000);
  expect(sent).toEqual([]);
  await world.clock.turn(1000);
  expect(sent).toEqual([{ target: 22 }]);
  await world.clock.turn(30_000);
  expect(sent).toHaveLength(1);
});

it('sends at once when the user is done or looks away, and nothing twice', () => {
  setting.value = { target: 24 };
  world.life.tell('hidden');
  setting.value = { target: 23 };
  setting.dispose();
  expect(sent).toEqual([{ target: 24 }, { target: 23 }]);
  expect(world.clock.waiting).toBe(0);
});

it('follows the hub, but never takes a change out of the hand', () => {
  setting.follow({ target: 18 });
  expect(setting.value).toEqual({ target: 18 });
  setting.value = { target: 25 };
  setting.follow({ target: 17 });
  expect(setting.value).toEqual({ target: 25 });
});
