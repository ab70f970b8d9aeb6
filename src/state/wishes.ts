import { Records } from '../base/records';
import type { JsonRecord } from '../base/values';
import { MainScreen } from './main-screen';

/** What a command asks of a component while the hub has not followed yet. */
interface Wish {
  /** Lies over the record, key by key; whatever else happens to the component shows all the same. */
  readonly changes: JsonRecord;
  /** It takes longer than it should: the user is told that something is awaited. */
  readonly isLate: boolean;
}

/** By component. The records themselves hold only what the hub has said. */
export const Wishes = new Records<Wish>();

/** A component as it is to be shown: what the hub said, under what the user has asked for. */
export function shownComponent(id: string): JsonRecord | undefined {
  const record = MainScreen.componentsMap.get(id);
  const wish = Wishes.get(id);
  return record && wish ? { ...record, ...wish.changes } : record;
}
