import { type DemoHouse, demoHouse } from '../demo/house';
import { forgetZoneOrder, makeZonesList } from '../hub/zones';
import { platform } from '../platform/platform';
import { InstanceControlPanel } from '../state/instance-control-panel';
import { MainScreen } from '../state/main-screen';
import { Overlays } from '../state/overlays';

/** As it was left last, until the app ends. */
let house: DemoHouse | undefined;

/** Opens a house that is complete without a hub. Nothing is sent to anybody while it is open. */
export function startDemo() {
  const scope = MainScreen.openHome('demo');
  const now = platform.clock.now() / 1000;
  const { components, zones, categories, roles, users, userInfo } = (house ??= demoHouse(now));
  MainScreen.demoMode = true;
  MainScreen.themeName = 'dark';
  MainScreen.userInfo = userInfo;
  MainScreen.componentsMap.replace(components);
  Object.assign(InstanceControlPanel, {
    currentPage: 'rooms',
    zonesMap: zones,
    categoriesMap: categories,
    usersMap: users,
    usersRoles: roles,
    hubConnected: true,
  });
  forgetZoneOrder(scope);
  makeZonesList(scope.uid, zones);
  scope.signal.addEventListener('abort', () => {
    MainScreen.demoMode = false;
    const { componentsMap } = MainScreen;
    house &&= { ...house, components: new Map(componentsMap.ids.map((id) => [id, componentsMap.get(id)!])) };
  });

  Overlays.showPrepare({ name: 'Demo house' });
  scope.background('Demo house', async () => {
    for (let percent = 10; percent <= 90; percent += 2) {
      Overlays.progress(percent);
      await scope.wait(25);
    }
    Overlays.dropPrepare();
  });
}
