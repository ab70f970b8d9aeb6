import { Model } from '../base/model';
import type { JsonRecord } from '../base/values';

export type RecordMap = ReadonlyMap<string, JsonRecord>;

/** A zone and its components, in the order in which they are shown. */
export type ZoneEntry = readonly [zoneId: number, componentIds: readonly number[]];

/** In the order in which they are stored. */
export const pageNames = ['home', 'rooms', 'security', 'notifications'] as const;
export type PageName = (typeof pageNames)[number];

/** The open home's records beside its components. They are replaced whole; none until they were loaded. */
class InstanceControlPanelStatics extends Model {
  zonesMap: RecordMap | undefined;
  zoneList: readonly ZoneEntry[] = [];
  /** By the place of a zone in the list: whether it is open. A zone that was never touched is. */
  zoneStateMap: Readonly<Record<string, boolean>> = {};
  categoriesMap: RecordMap | undefined;
  /** By slug: where the pictures of each icon lie. */
  iconsMap: RecordMap | undefined;
  /** By e-mail. */
  usersMap: RecordMap = new Map();
  usersAvatars: ReadonlyMap<string, JsonRecord | null> = new Map();
  usersRoles: RecordMap = new Map();
  hubSettings: JsonRecord = {};
  /** The hub answers. */
  hubConnected = false;
  currentPage: PageName = 'rooms';
  /** Also those that the hub hides. */
  showHiddenComponents = false;
}

export const InstanceControlPanel = new InstanceControlPanelStatics();
