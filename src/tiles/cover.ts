import { isRecord } from '../base/values';
import { type Component, wrongValue } from './component';
import type { HistoryReader } from './in-history';

export interface CoverValue {
  /** In percent; 100 is as far as it goes in the direction in which it opens. */
  readonly position: number;
  /** Where it is going to; none while the hub knows of no way. */
  readonly target: number | undefined;
}

const number = (value: unknown) => Number.parseFloat(String(value));

export function readCover({ value }: Component): CoverValue {
  const position = isRecord(value) ? number(value.position) : Number.NaN;
  if (!isRecord(value) || Number.isNaN(position)) throw wrongValue('Map', value);
  const target = number(value.target);
  return { position, target: target >= 0 && target <= 100 ? target : undefined };
}

/** The slats of a cover that moves up and down lie, those of one that moves sideways hang. */
export const movesUpAndDown = ({ config }: Component) =>
  ['up', 'down'].includes(String(config.open_direction).toLowerCase());

export const positionInHistory: HistoryReader = (value) =>
  isRecord(value) && typeof value.position === 'number'
    ? { lines: [`Position: ${value.position.toFixed(0)}`] }
    : undefined;
