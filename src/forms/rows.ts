import { ChoiceRow } from './choice-row';
import type { Field } from './fields';
import type { Row } from './row-stack';
import { TextRow, YesNoRow } from './text-rows';

/** What each type of field is edited with. */
const rows: Readonly<Record<string, (field: Field) => Row | undefined>> = {
  string: () => TextRow,
  integer: () => TextRow,
  float: () => TextRow,
  password: () => TextRow,
  textarea: () => TextRow,
  boolean: () => YesNoRow,
  choice: () => ChoiceRow,
  'related object': () => ChoiceRow,
};

export const rowOf = (field: Field) => rows[field.type]?.(field);
