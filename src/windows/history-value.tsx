import { isRecord, type JsonRecord, textForm } from '../base/values';
import { tileTypeOf } from '../hub/components';
import { isTemperature, oneDecimal, readingText, readingUnits } from '../tiles/readings';

/** How a value reads in a list. */
interface Shown {
  readonly lines: readonly string[];
  /** Stands before the lines; a text that is no colour leaves it dark. */
  readonly colour?: string;
  readonly works?: 'Heating' | 'Cooling' | '--';
}

/** Nothing for a value of another shape than this kind has. */
type Reader = (value: unknown, component: JsonRecord) => Shown | undefined;

const isNumber = (value: unknown) => typeof value === 'number';
const isBoolean = (value: unknown) => typeof value === 'boolean';
const isReadings = (value: unknown): value is unknown[][] => Array.isArray(value) && value.every(Array.isArray);

const onOrOff: Reader = (value) => (isBoolean(value) ? { lines: [value ? 'ON' : 'OFF'] } : undefined);

const channels: Reader = (value) =>
  Array.isArray(value) && value.every(isBoolean) ? { lines: [textForm(value.map(readingText))] } : undefined;

const position: Reader = (value) =>
  isRecord(value) && isNumber(value.position) ? { lines: [`Position: ${value.position.toFixed(0)}`] } : undefined;

const readers = new Map<string, Reader>([
  ['binary-sensor', onOrOff],
  ['switch-single', onOrOff],
  ['switch-double', channels],
  ['switch-triple', channels],
  ['switch-quadruple', channels],
  ['switch-quintuple', channels],
  ['blinds', position],
  ['slides', position],
  ['knob', (value) => (isNumber(value) ? { lines: [`${value}%`] } : undefined)],
  ['alarm-clock', (value) => (isRecord(value) ? { lines: [textForm(value.in_alarm)] } : undefined)],
  [
    'numeric-sensor',
    (value, { value_units }) => {
      if (!isNumber(value)) return undefined;
      const units = textForm(value_units ?? '');
      return { lines: [value.toFixed(2) + (isTemperature(units) ? '°' : units)] };
    },
  ],
  [
    'multi-sensor',
    (value) => {
      const text = (reading: unknown) => (typeof reading === 'string' ? reading : readingText(reading));
      if (!isReadings(value)) return undefined;
      return { lines: value.map(([label, reading, units]) => `${label}: ${text(reading)}${readingUnits(units)}`) };
    },
  ],
  [
    'air-quality',
    (value) => {
      if (!isReadings(value)) return undefined;
      const lines = value.slice(0, 2).map(([label, reading, units]) => `${label}: ${textForm(reading)}${units ?? ''}`);
      return { lines };
    },
  ],
  [
    'watering',
    (value) => {
      if (!isRecord(value)) return undefined;
      const { status, program_progress } = value;
      return { lines: [`status: ${textForm(status)}`, `program_progress: ${textForm(program_progress)}`] };
    },
  ],
  [
    'thermostat',
    (value) => {
      if (!isRecord(value) || !isNumber(value.current_temp) || !isNumber(value.target_temp)) return undefined;
      const { current_temp, target_temp, heating, cooling } = value;
      return {
        lines: [`Actual: ${oneDecimal(current_temp)}°`, `Target: ${oneDecimal(target_temp)}°`],
        works: heating === true ? 'Heating' : cooling === true ? 'Cooling' : '--',
      };
    },
  ],
  [
    'rgb-light',
    (value) => {
      const scenes = isRecord(value) && Array.isArray(value.scenes) ? value.scenes : [];
      const scene = isRecord(value) ? scenes[Number(value.active)] : undefined;
      if (scene === undefined) return undefined;
      const text = textForm(scene);
      // The white of a light shows in no colour.
      return { lines: [text], colour: /^#[0-9a-f]{6}/i.exec(text)?.[0] ?? '' };
    },
  ],
]);

/** A value in the way that suits the component; anything unexpected as plain text. */
export function shownValue(value: unknown, component: JsonRecord): Shown {
  return readers.get(tileTypeOf(component))?.(value, component) ?? { lines: [textForm(value)] };
}

const looks = { Heating: 'heats', Cooling: 'cools', '--': '' };

export function HistoryValue({ value, component }: { value: unknown; component: JsonRecord }) {
  const { lines, colour, works } = shownValue(value, component);
  return (
    <>
      {colour !== undefined && <i class="history-colour" style={{ '--colour': colour || undefined }} />}
      <span class="history-value B15M">
        {lines.map((line, at) => (
          <span key={at}>{line}</span>
        ))}
      </span>
      {works && <span class={`history-works ${looks[works]}`}>{works}</span>}
    </>
  );
}
