import { isRecord, type JsonRecord } from './values';

/** A place inside a record, such as `['states', '1', 'name']`. */
export type Path = readonly string[];

/** The same record with one value inside it changed; what isn't on the way there is shared. */
export function setIn(record: JsonRecord, [key, ...rest]: Path, value: unknown): JsonRecord {
  if (key === undefined) return record;
  const inner = record[key];
  if (!rest.length) return { ...record, [key]: value };
  if (Array.isArray(inner)) return { ...record, [key]: Object.values(setIn({ ...inner }, rest, value)) };
  return { ...record, [key]: setIn(isRecord(inner) ? inner : {}, rest, value) };
}

/** Nothing where the way there ends early. */
export const valueIn = (record: JsonRecord, path: Path) =>
  path.reduce<unknown>((value, key) => (Object(value) === value ? (value as JsonRecord)[key] : undefined), record);
