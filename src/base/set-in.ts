import { isRecord, type JsonRecord } from './values';

/** The same record with one value inside it changed; what isn't on the way there is shared. */
export function setIn(record: JsonRecord, [key, ...rest]: readonly string[], value: unknown): JsonRecord {
  if (key === undefined) return record;
  const inner = record[key];
  return { ...record, [key]: rest.length ? setIn(isRecord(inner) ? inner : {}, rest, value) : value };
}
