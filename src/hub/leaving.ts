import { platform } from '../platform/platform';
import { type HomeFolder, homeFile, homeFolder } from '../state/home-files';
import type { HomeScope } from '../state/home-scope';
import { HomeScreen } from '../state/home-screen';
import { InstanceControlPanel } from '../state/instance-control-panel';
import { Layers } from '../state/layers';
import { MainScreen } from '../state/main-screen';
import { Overlays } from '../state/overlays';
import { RoomsScreen } from '../state/rooms-screen';
import { Wishes } from '../state/wishes';
import { lastUsedInstanceFile } from './hub-settings';
import { renewVuroIoSession } from './vuro-io-session';

/** What goes when the user may no longer see a home. What he arranged for himself and its look stay. */
const withTheUser: readonly HomeFolder[] = [
  'cookies_instanceSession',
  'zones',
  'categories',
  'alarm',
  'current_screen',
  'users',
  'users_roles',
  'instance_settings',
  'components_data',
  'zones_states',
  'fleet_options',
];

/** What the hub can give again. Only its own file goes: the user's order lies beside it. */
const fetchedAgain: readonly HomeFolder[] = ['fleet_options', 'zones', 'categories'];

const ofTheAccount = [
  'cookies_vuroIoSession',
  'user_data',
  'user_info',
  'instances_data',
  'current_instance',
  'saved_position',
  'last_used_instance',
  'user_avatar',
];

interface Leaving {
  /** Also removes what is stored of the home. */
  readonly deleteData?: boolean;
  /** The app opens the home again by itself. */
  readonly reopen?: boolean;
}

/** The one way out of a home. Late calls for a home that has been left already do nothing. */
export async function leaveHome(scope: HomeScope, { deleteData = false, reopen = false }: Leaving = {}) {
  if (!scope.isOpen()) return;
  // First of all, so that whatever still works for the home ends before anything else happens.
  MainScreen.closeHome();
  // Whatever lay over the home goes with it, such as the window of a component.
  for (const layer of Layers.open) layer.close();
  emptyHome();
  Overlays.loading = false;
  Overlays.dropPrepare();
  if (!reopen) await lastUsedInstanceFile.remove();
  if (deleteData) await deleteHomeData(homeFolder(scope.uid));
}

/** Fetches anew what the hub can give again. */
export async function refreshHome(scope: HomeScope) {
  const { documents } = platform;
  const { uid } = scope;
  await Promise.all([
    ...fetchedAgain.map((folder) => documents.remove(homeFile(uid, folder))),
    documents.remove(`${homeFolder(uid)}/components_data`),
  ]);
  await leaveHome(scope, { reopen: true });
}

/** Signs the account out on this phone. The demo house keeps its state. */
export async function logout() {
  MainScreen.closeHome();
  emptyHome();
  renewVuroIoSession();
  const { documents } = platform;
  const homes = new Set(documents.list('/instances').map((path) => path.split('/')[2]!));
  homes.delete('demo');
  await Promise.all([
    ...[...homes].map((uid) => deleteHomeData(`/instances/${uid}`)),
    ...ofTheAccount.map((folder) => documents.remove(`/${folder}`)),
  ]);
}

async function deleteHomeData(homeFolder: string) {
  const { documents } = platform;
  await documents.remove(`${homeFolder}/saved_global_koef.json`);
  await Promise.all(withTheUser.map((folder) => documents.remove(`${homeFolder}/${folder}`)));
}

function emptyHome() {
  MainScreen.componentsMap.replace(new Map());
  Wishes.replace(new Map());
  MainScreen.userInfo = [];
  HomeScreen.homeScreenWidgetsIdList = [];
  RoomsScreen.selectedCategoryId = undefined;
  Object.assign(InstanceControlPanel, {
    zonesMap: undefined,
    zoneList: [],
    zoneStateMap: {},
    categoriesMap: undefined,
    iconsMap: undefined,
    usersMap: new Map(),
    usersAvatars: new Map(),
    usersRoles: new Map(),
    hubSettings: {},
    hubConnected: false,
  } satisfies Partial<typeof InstanceControlPanel>);
}
