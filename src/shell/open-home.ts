import type { JsonRecord } from '../base/values';
import { categoriesFile, getCategories } from '../hub/categories';
import { componentsFromFiles, getComponents } from '../hub/components';
import { updateAndSaveHubSettings } from '../hub/hub-settings';
import { checkIfIconsUpToDate, iconsFile } from '../hub/icons';
import { uidOf } from '../hub/instance-record';
import { InstanceRouter } from '../hub/instance-router';
import { connectHub } from '../hub/open-hub';
import { avatarsFile, rolesFile, usersFile } from '../hub/users';
import { getZones, makeZonesList, zonesFile } from '../hub/zones';
import { readCurrentPage } from '../state/current-page';
import type { HomeScope } from '../state/home-scope';
import { HomeScreen, readDashboard } from '../state/home-screen';
import { InstanceControlPanel } from '../state/instance-control-panel';
import { MainScreen } from '../state/main-screen';
import { Overlays } from '../state/overlays';
import { readZoneStates } from '../state/rooms-screen';
import { createGlobalKoef } from '../state/scale';
import { readTheme } from '../ui/theme';

/** Opens a home: from its files where they are complete, else from its hub, behind the prepare screen. */
export function onInstanceTapped(record: JsonRecord) {
  const uid = uidOf(record);
  if (!uid) return;
  const scope = MainScreen.openHome(uid);
  updateAndSaveHubSettings(uid, record);
  MainScreen.themeName = readTheme(uid);
  createGlobalKoef(window.innerWidth);
  readFiles(scope);
  const router = new InstanceRouter(scope, InstanceControlPanel.hubSettings);
  const missing = missingData(router);
  if (missing.length) Overlays.showPrepare(InstanceControlPanel.hubSettings);
  connectHub(router);
  scope.background('Opening a home', () => prepare(scope, missing));
}

/** What the phone remembers of the home, all of it at once. */
function readFiles(scope: HomeScope) {
  const { uid } = scope;
  InstanceControlPanel.currentPage = readCurrentPage(uid);
  HomeScreen.homeScreenWidgetsIdList = readDashboard(uid);
  MainScreen.componentsMap.replace(componentsFromFiles(scope));
  InstanceControlPanel.zonesMap = zonesFile(uid).read();
  InstanceControlPanel.zoneStateMap = readZoneStates(uid);
  InstanceControlPanel.categoriesMap = categoriesFile(uid).read();
  InstanceControlPanel.iconsMap = iconsFile(uid).read();
  InstanceControlPanel.usersMap = usersFile(uid).read() ?? new Map();
  InstanceControlPanel.usersAvatars = avatarsFile(uid).read() ?? new Map();
  InstanceControlPanel.usersRoles = rolesFile(uid).read() ?? new Map();
  if (InstanceControlPanel.zonesMap) makeZonesList(uid, InstanceControlPanel.zonesMap);
}

interface Step {
  /** How far the opening has come once it is done, in percent. */
  readonly progress: number;
  readonly failure?: string;
  load(): Promise<void>;
}

/** The steps that the files leave to do. Each needs what the one before has brought. */
function missingData(router: InstanceRouter): Step[] {
  const { categoriesMap, iconsMap, zonesMap } = InstanceControlPanel;
  const steps: (Step | false)[] = [
    !MainScreen.componentsMap.ids.length && {
      progress: 50,
      failure: 'Error loading components map.',
      load: () => getComponents(router),
    },
    (!zonesMap || !MainScreen.componentsMap.ids.length) && {
      progress: 65,
      failure: 'Error loading zones map.',
      load: () => getZones(router, { initial: !zonesMap }),
    },
    !categoriesMap && { progress: 85, failure: 'Error loading categories map.', load: () => getCategories(router) },
    // A home can be used without its icons.
    !iconsMap && {
      progress: 95,
      load: () => checkIfIconsUpToDate(router, { displayExceptions: false }).catch(() => {}),
    },
  ];
  return steps.filter((step) => step !== false);
}

async function prepare(scope: HomeScope, steps: Step[]) {
  for (const { progress, failure, load } of steps) {
    try {
      await load();
    } catch (error) {
      scope.signal.throwIfAborted();
      return Overlays.prepareFailed(failure ?? String(error));
    }
    // A request beside this one has failed, and the user is reading about it.
    if (Overlays.prepareMessage) return;
    Overlays.progress(progress);
  }
  Overlays.dropPrepare();
}
