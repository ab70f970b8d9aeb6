import { isRecord, type JsonRecord } from '../base/values';
import { homeFile, pathPart } from '../state/home-files';
import { InstanceControlPanel } from '../state/instance-control-panel';
import { fetchList } from './fetch-list';
import type { InstanceRouter } from './instance-router';
import { storePicture } from './pictures';
import { RecordFile, recordsBy } from './record-files';

export const usersFile = (uid: string) => new RecordFile(homeFile(uid, 'users'));
export const avatarsFile = (uid: string) =>
  new RecordFile<JsonRecord | null>(homeFile(uid, 'users_avatars'), { mayLack: true });
export const rolesFile = (uid: string) => new RecordFile(homeFile(uid, 'users_roles'));

async function getUsers(router: InstanceRouter): Promise<void> {
  const users = recordsBy('email', await fetchList(router, () => router.usersURL, { displayExceptions: false }));
  InstanceControlPanel.usersMap = users;
  usersFile(router.scope.uid).write(users);
}

async function getRoles(router: InstanceRouter): Promise<void> {
  const request = { displayExceptions: false, tries: 4, pauseMs: 5000 };
  const roles = recordsBy('id', await fetchList(router, () => router.usersRolesURL, request));
  InstanceControlPanel.usersRoles = roles;
  rolesFile(router.scope.uid).write(roles);
}

/** Downloads the avatars that are new or have changed. One that can't be had keeps its old picture. */
async function getUsersAvatars(router: InstanceRouter): Promise<void> {
  const { uid } = router.scope;
  const avatars = new Map(InstanceControlPanel.usersAvatars);
  for (const [email, { avatar }] of InstanceControlPanel.usersMap) {
    if (!isRecord(avatar) || typeof avatar.url !== 'string') {
      avatars.set(email, null);
      continue;
    }
    if (avatars.get(email)?.last_change === avatar.last_change) continue;
    const path = homeFile(uid, 'users_avatars', `${pathPart(email)}_avatar.png`);
    if (await storePicture(router.instanceSession, avatar.url, path, router.scope))
      avatars.set(email, { avatar: path, last_change: avatar.last_change });
  }
  InstanceControlPanel.usersAvatars = avatars;
  avatarsFile(uid).write(avatars);
}

export async function updateUsersInfoMap(router: InstanceRouter): Promise<void> {
  await getUsers(router);
  await getUsersAvatars(router);
  await getRoles(router);
}
