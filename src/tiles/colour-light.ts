import { isRecord, type JsonRecord } from '../base/values';
import { type Component, wrongValue } from './component';

/** One of several prepared colours, lit or not. */
interface ColourLightValue {
  readonly isOn: boolean;
  /** As `#rrggbb`; none while it is off, for black, which is as dark, and where no such scene is. */
  readonly colour: string | undefined;
  /** As the hub has it, to be sent back. */
  readonly record: JsonRecord;
}

/** A scene is `#RRGGBB`, and `#RRGGBBWW` on a light with white, which shows where there is no other colour. */
const sceneForm = /^#[0-9a-f]{6}([0-9a-f]{2})?$/i;

/** The scene that it stands at; none where there is no such. */
export function activeScene(value: JsonRecord): unknown {
  return Array.isArray(value.scenes) ? value.scenes[Number(value.active)] : undefined;
}

export function readColourLight({ value }: Component): ColourLightValue {
  if (!isRecord(value)) throw wrongValue('Map', value);
  if (value.is_on !== true) return { isOn: false, colour: undefined, record: value };
  const scene = activeScene(value);
  if (scene === undefined) return { isOn: true, colour: undefined, record: value };
  if (typeof scene !== 'string' || !sceneForm.test(scene)) throw wrongValue('Map', value);
  const colour = scene.slice(0, 7).toLowerCase();
  const isWhite = Number.parseInt(scene.slice(7), 16) > 0;
  const dark = isWhite ? '#ffffff' : undefined;
  return { isOn: true, colour: colour === '#000000' ? dark : colour, record: value };
}
