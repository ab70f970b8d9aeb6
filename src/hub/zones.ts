import { JsonFile } from '../base/json-file';
import { isRecord } from '../base/values';
import { homeFile } from '../state/home-files';
import { InstanceControlPanel, type RecordMap, type ZoneEntry } from '../state/instance-control-panel';
import { MainScreen } from '../state/main-screen';
import { fetchList, type LoadOptions } from './fetch-list';
import type { InstanceRouter } from './instance-router';
import { RecordFile, recordsBy } from './record-files';

export const zonesFile = (uid: string) => new RecordFile(homeFile(uid, 'zones'));

/** How the user has arranged the components of each zone. */
const zoneOrderFile = (uid: string) =>
  new JsonFile<readonly ZoneEntry[]>(
    homeFile(uid, 'zones', 'order_list.json'),
    [],
    (value): value is ZoneEntry[] =>
      Array.isArray(value) && value.every((entry) => Array.isArray(entry) && Array.isArray(entry[1])),
  );

export function saveZoneOrder(uid: string, zones: readonly ZoneEntry[]) {
  void zoneOrderFile(uid).write(zones);
}

interface ZoneOptions extends LoadOptions {
  /** The home's very first load: alarm groups and hidden components go behind the others. */
  readonly initial?: boolean;
}

export async function getZones(router: InstanceRouter, { initial = false, ...options }: ZoneOptions = {}) {
  const list = await fetchList(router, () => router.zonesUrl, options);
  // The hub lists a zone's components the other way round.
  const zones = recordsBy(
    'id',
    list.map((zone) => ({ ...zone, components: componentsIn(zone.components).reverse() })),
  );
  InstanceControlPanel.zonesMap = zones;
  zonesFile(router.scope.uid).write(zones);
  makeZonesList(router.scope.uid, zones, { initial });
}

const componentsIn = (list: unknown) => (Array.isArray(list) ? [...(list as number[])] : []);

/**
 * Zones stand in the hub's order, their components in the user's; what is new on the hub comes last. What is shown
 * are zones with components, and components that are there.
 */
export function makeZonesList(uid: string, zones: RecordMap, { initial = false } = {}) {
  const arranged = new Map(
    zoneOrderFile(uid)
      .read()
      .map(([id, components]) => [String(id), components]),
  );
  const known = MainScreen.componentsMap;
  const list = [...zones.values()].map((zone): ZoneEntry => {
    const components = componentsIn(zone.components);
    const kept = (arranged.get(String(zone.id)) ?? []).filter((id) => components.includes(id));
    const all = [...new Set([...kept, ...components])].filter((id) => known.get(String(id)));
    return [zone.id as number, initial ? [...all.filter(isFirst), ...all.filter((id) => !isFirst(id))] : all];
  });
  const shown = list.filter(([, components]) => components.length);
  InstanceControlPanel.zoneList = shown;
  // Nothing to show means that the components are missing, not that the user has arranged none.
  if (shown.length) saveZoneOrder(uid, shown);
}

function isFirst(id: number): boolean {
  const record = MainScreen.componentsMap.get(String(id));
  return record?.show_in_app !== false && !(isRecord(record?.app_widget) && record.app_widget.type === 'alarm-group');
}
