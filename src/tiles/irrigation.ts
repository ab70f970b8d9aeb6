import { isRecord, type JsonRecord } from '../base/values';
import { type Component, UnusableRecord, wrongValue } from './component';

const statuses = ['running_program', 'paused_program', 'stopped'] as const;

export type IrrigationStatus = (typeof statuses)[number];

/** How an irrigation programme stands now. */
export interface Irrigation {
  /** Nothing for a word that isn't known: then it is as it was. */
  readonly status: IrrigationStatus | undefined;
  readonly progressMinutes: number;
  readonly durationMinutes: number;
  /** Of the soil, as far as the hub can tell. */
  readonly moisturePercent: number;
  /** In seconds since 1970. */
  readonly lastRun: number | undefined;
  readonly nextRun: number | undefined;
}

export function readIrrigation({ value, config, meta }: Component): Irrigation {
  if (!isRecord(value)) throw wrongValue('Map', value);
  const { program, estimated_moisture } = config;
  const duration = isRecord(program) ? program.duration : undefined;
  const { status, program_progress } = value;
  if (typeof program_progress !== 'number' || typeof duration !== 'number' || typeof estimated_moisture !== 'number')
    throw new UnusableRecord('The irrigation does not say how far it has come.');
  const time = (stamp: unknown) => (typeof stamp === 'number' ? stamp : undefined);
  return {
    status: statuses.find((known) => known === status),
    progressMinutes: program_progress,
    durationMinutes: duration,
    moisturePercent: estimated_moisture,
    lastRun: time(meta.last_run),
    nextRun: time(meta.next_run),
  };
}

/** A part of the garden behind a valve of its own. Goes back to the hub whole, with what else it holds. */
export interface WateringContour extends JsonRecord {
  readonly uid: string;
  readonly name: string;
  readonly color: string;
  /** The valve, by its component; written as a number or as a text. */
  readonly switch: number | string;
  /** In minutes. */
  readonly runtime: number;
}

export interface WateringStep {
  readonly fromMinute: number;
  readonly toMinute: number;
  /** Which contours are watered, by uid. */
  readonly contours: readonly string[];
}

export interface WateringSchedule {
  readonly mode: 'daily' | 'weekly' | 'off';
  /** Times such as "6:05", in their order. */
  readonly daily: readonly string[];
  /** By weekday; "1" is Monday. */
  readonly weekly: { readonly [day: string]: readonly string[] };
}

const listOf = <Entry>(value: unknown) => (Array.isArray(value) ? value : []) as readonly Entry[];

export const contoursOf = ({ config }: Component) => listOf<WateringContour>(config.contours);

/** A step lasts until the next one. The last entry only closes the programme. */
export function stepsOf({ config }: Component): readonly WateringStep[] {
  const flow = listOf<{ minute: number; contours: string[] }>(isRecord(config.program) && config.program.flow);
  return flow
    .slice(0, -1)
    .map(({ minute, contours }, at) => ({ fromMinute: minute, toMinute: flow[at + 1]!.minute, contours }));
}

export function scheduleOf({ config }: Component): WateringSchedule {
  const { mode, daily, weekly } = isRecord(config.schedule) ? config.schedule : {};
  const known = (['daily', 'weekly'] as const).find((one) => one === String(mode).toLowerCase());
  return {
    mode: known ?? 'off',
    daily: listOf(daily),
    weekly: isRecord(weekly) ? (weekly as WateringSchedule['weekly']) : {},
  };
}
