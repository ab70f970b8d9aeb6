import { JsonFile } from '../base/json-file';
import { retry } from '../base/retry';
import { isRecord, type JsonRecord } from '../base/values';
import { homeFile } from '../state/home-files';
import { InstanceControlPanel } from '../state/instance-control-panel';
import { fetchHomes } from './account';
import { uidOf } from './instance-record';
import type { InstanceRouter } from './instance-router';
import { leaveHome } from './leaving';

/** The home that the app opens by itself when it starts. */
export const lastUsedInstanceFile = new JsonFile<JsonRecord>('/last_used_instance/map.json', {}, isRecord);

/** What a home's record and its hub's settings say together. */
const hubSettingsFile = (uid: string) => new JsonFile<JsonRecord>(homeFile(uid, 'instance_settings'), {}, isRecord);

export function updateAndSaveHubSettings(uid: string, news: JsonRecord) {
  const file = hubSettingsFile(uid);
  const merged: JsonRecord = { ...file.read(), ...news };
  const settings = 'name' in merged && 'instance_name' in news ? { ...merged, name: news.instance_name } : merged;
  InstanceControlPanel.hubSettings = settings;
  void lastUsedInstanceFile.write({ last_used_instance: settings });
  void file.write(settings);
}

/** Fetches the hub's settings, and lets the router follow the names and addresses that they give. */
export async function getSettings(router: InstanceRouter): Promise<void> {
  const { scope, instanceSession } = router;
  const answer = await retry({ tries: 3, pauseMs: 3000, signal: scope.signal }, (isLast) =>
    scope.still(instanceSession.get(router.settingsURL, { displayExceptions: isLast })),
  );
  if (!isRecord(answer.data)) return;
  updateAndSaveHubSettings(scope.uid, answer.data);
  router.applyRecord(InstanceControlPanel.hubSettings);
}

/**
 * A hub that is not found under its names may have got new ones. Only a cloud list without the home says that the
 * home is gone; whatever else the cloud answers changes nothing.
 */
export async function refreshAddressesFromCloud(router: InstanceRouter): Promise<void> {
  const { scope } = router;
  await scope.wait(3000);
  const homes = await retry({ tries: 3, pauseMs: 3000, signal: scope.signal }, (isLast) =>
    scope.still(fetchHomes({ displayExceptions: isLast })),
  ).catch(() => undefined);
  scope.signal.throwIfAborted();
  if (!homes || homes === 'signed out') return;
  const record = homes.find((home) => uidOf(home) === scope.uid);
  if (!record) return leaveHome(scope, { deleteData: true });
  router.applyRecord(record);
  void lastUsedInstanceFile.write({ last_used_instance: record });
  await getSettings(router);
}
