import { InstanceControlPanel } from '../state/instance-control-panel';
import { MainScreen } from '../state/main-screen';
import { openHub } from './open-hub';

type Right = 'is_superuser' | 'is_owner' | 'can_manage_users';

/** Whether the signed-in user's role brings one of these rights. A master has them all; in the demo house none has. */
export function signedInUserMay(...rights: Right[]): boolean {
  if (MainScreen.demoMode) return false;
  if (openHub()?.meHubMaster) return true;
  const user = InstanceControlPanel.usersMap.get(String(MainScreen.userInfo[0]?.email));
  if (user?.is_master === true) return true;
  const role = InstanceControlPanel.usersRoles.get(String(user?.role));
  return rights.some((right) => role?.[right] === true);
}
