import { beforeEach, expect, it } from 'vitest';
import { fakePlatform } from '../platform/fake';
import { InstanceControlPanel } from '../state/instance-control-panel';
import { MainScreen } from '../state/main-screen';
import { weatherNow } from './header-indicators';

let world: ReturnType<typeof fakePlatform>;
beforeEach(() => {
  world = fakePlatform();
});

it('shows the weather until it is half an hour old', async () => {
  const value = { main: { temp: -3.4 }, weather: [{ icon: '13n' }] };
  const record = { id: 7, value, last_change: world.clock.now() / 1000 };
  InstanceControlPanel.hubSettings = { weather: 7 };
  MainScreen.componentsMap.replace(new Map([['7', record]]));
  await world.clock.turn(29 * 60_000);
  expect(weatherNow()).toEqual({ temperature: '-3°', icon: 'cloud-snow' });
  await world.clock.turn(60_000);
  expect(weatherNow()).toBeUndefined();
  MainScreen.componentsMap.set('7', { ...record, last_change: world.clock.now() / 1000 });
  expect(weatherNow()).toBeDefined();
});
