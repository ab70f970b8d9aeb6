import type { JsonRecord } from '../base/values';
import { airQuality } from './air-quality';
import { alarmClock } from './alarm-clock';
import { alarmGroup } from './alarm-group';
import { audioPlayer } from './audio-player';
import { binarySensor } from './binary-sensor';
import { blinds } from './blinds';
import { graph } from './graph';
import { ipCamera } from './ip-camera';
import type { AnyTileKind } from './kind';
import { knob } from './knob';
import { multiSensor } from './multi-sensor';
import { numericSensor } from './numeric-sensor';
import { plain } from './plain';
import { pushButton } from './push-button';
import { rgbLight } from './rgb-light';
import { slides } from './slides';
import { smallClimate } from './small-climate';
import { switchChannels } from './switch-channels';
import { switchSingle } from './switch-single';

/** Which tile shows which kind of component. */
const kinds = new Map<string, AnyTileKind>([
  ['switch-single', switchSingle],
  ['switch-double', switchChannels(2)],
  ['switch-triple', switchChannels(3)],
  ['switch-quadruple', switchChannels(4)],
  ['switch-quintuple', switchChannels(5)],
  ['button', pushButton],
  ['audio-player', audioPlayer],
  ['lock', plain],
  ['state-select', plain],
  ['alarm-clock', alarmClock],
  ['rgb-light', rgbLight],
  ['numeric-sensor', numericSensor],
  ['multi-sensor', multiSensor],
  ['binary-sensor', binarySensor],
  ['thermostat', plain],
  ['ip-camera', ipCamera],
  ['script', plain],
  ['knob', knob],
  ['gate', plain],
  ['blinds', blinds],
  ['slides', slides],
  ['watering', plain],
  ['air-quality', airQuality],
  ['alarm-group', alarmGroup],
]);

/** The kind of a widget type; nothing for a type that has no tile. */
export function kindOf(type: string, record: JsonRecord): AnyTileKind | undefined {
  if (type.toLowerCase().includes('-graph')) return graph;
  if (type === 'numeric-sensor' && record.base_type === 'multi-sensor') return smallClimate;
  return kinds.get(type);
}
