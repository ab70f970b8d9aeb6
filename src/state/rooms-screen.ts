import { JsonFile } from '../base/json-file';
import { Model } from '../base/model';
import { isRecord } from '../base/values';
import { homeFile } from './home-files';
import { InstanceControlPanel } from './instance-control-panel';
import { MainScreen } from './main-screen';

type ZoneStates = typeof InstanceControlPanel.zoneStateMap;

const zoneStateFile = (uid: string) =>
  new JsonFile<ZoneStates>(homeFile(uid, 'zones_states'), {}, (value): value is ZoneStates => isRecord(value));

export const readZoneStates = (uid: string) => zoneStateFile(uid).read();

/** What the user has chosen on the rooms page. It outlives the page, not the home. */
class RoomsScreenStatics extends Model {
  /** None: the first one that is offered. */
  selectedCategoryId: string | undefined;

  isOpen(position: number) {
    return InstanceControlPanel.zoneStateMap[position] !== false;
  }

  /** Opens and closes zones, and remembers it. */
  keepZoneStates(states: ZoneStates) {
    InstanceControlPanel.zoneStateMap = states;
    void zoneStateFile(MainScreen.currentInstanceUid).write(states);
  }
}

export const RoomsScreen = new RoomsScreenStatics();
