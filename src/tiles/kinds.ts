import type { JsonRecord } from '../base/values';
import type { AnyTileKind } from './kind';
import { plain } from './plain';
import { pushButton } from './push-button';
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
  ['audio-player', plain],
  ['lock', plain],
  ['state-select', plain],
  ['alarm-clock', plain],
  ['rgb-light', plain],
  ['numeric-sensor', plain],
  ['multi-sensor', plain],
  ['binary-sensor', plain],
  ['thermostat', plain],
  ['ip-camera', plain],
  ['script', plain],
  ['knob', plain],
  ['gate', plain],
  ['blinds', plain],
  ['slides', plain],
  ['watering', plain],
  ['air-quality', plain],
  ['alarm-group', plain],
]);

/** The kind of a widget type; nothing for a type that has no tile. */
export function kindOf(type: string, _record: JsonRecord): AnyTileKind | undefined {
  if (type.toLowerCase().includes('-graph')) return plain;
  return kinds.get(type);
}
