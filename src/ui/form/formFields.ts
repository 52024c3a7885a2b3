import type { KeyboardTypeOptions } from 'react-native';
import { excessLengthText, MAX_INPUT_LENGTHS } from '../../core/text/limits';

interface BaseField {
  /** Name of the database column. */
  key: string;
  /** Ends with an asterisk if the field is required. */
  label: string;
}

interface TextInputField extends BaseField {
  kind?: 'text';
  placeholder?: string;
  /** Error message if the field is empty. */
  required?: string;
  multiline?: boolean;
  keyboard?: KeyboardTypeOptions;
  /** A time in free form, such as "20:00". */
  isTime?: boolean;
  /** A handle such as "@name": disables autocorrection and capitals. */
  isHandle?: boolean;
  hint?: string;
  /** Half width: two such fields in sequence share a line. */
  isHalfWidth?: boolean;
  start?: string;
  /** Default: the limit in `MAX_INPUT_LENGTHS` for single-line or multiline text. */
  maxCharacters?: number;
}

interface ChoiceField extends BaseField {
  kind: 'choice';
  options: readonly { key: string; label: string }[];
  required?: string;
  start?: string;
  /** Value in the form for stored rows that have none. */
  missing?: string;
  /** Returns values for other fields when an option is selected. They overwrite what the user entered. */
  fills?: (selectedKey: string) => FormValues;
}

interface CheckboxField extends BaseField {
  kind: 'tick';
  start: boolean;
}

/** A field in the declarative definition of a form. */
export type FormField = TextInputField | ChoiceField | CheckboxField;

/** The form's values by column. */
export type FormValuesOf<Fields extends readonly FormField[]> = {
  [F in Fields[number] as F['key']]: F extends CheckboxField ? boolean : string;
};
export type FormValues = Record<string, string | boolean>;

export const isTextInputField = (field: FormField): field is TextInputField =>
  !field.kind || field.kind === 'text';

/** Returns options from keys. Labels default to the keys. */
export const optionsOf = (keys: readonly string[], labelOf = (key: string) => key) =>
  keys.map((key) => ({ key, label: labelOf(key) }));

export const emptyForm = (fields: readonly FormField[]): FormValues =>
  Object.fromEntries(fields.map(({ key, start = '' }) => [key, start]));

/** Returns the form values of a stored row. */
export function formValuesOf(fields: readonly FormField[], row: object): FormValues {
  const columns = row as Record<string, unknown>;
  return Object.fromEntries(
    fields.map((field) => {
      const value = columns[field.key];
      if (field.kind === 'tick') return [field.key, typeof value === 'boolean' ? value : field.start];
      const missing = field.kind === 'choice' ? (field.missing ?? '') : '';
      return [field.key, value === null || value === undefined || value === '' ? missing : String(value)];
    }),
  );
}

/**
 * Returns only the values that the user changed, so that saving doesn't overwrite other fields edited by
 * someone else in the meantime.
 */
export const changedValues = (fields: readonly FormField[], row: object, form: FormValues): FormValues =>
  Object.fromEntries(
    fields
      .map(({ key }) => [key, form[key]] as const)
      .filter(([key, value]) => String((row as Record<string, unknown>)[key] ?? '') !== String(value)),
  );

/** Returns the first invalid field and the reason, or null. */
export function findFormProblem(
  fields: readonly FormField[],
  form: FormValues,
): { key: string; why: string } | null {
  for (const field of fields) {
    if (field.kind === 'tick') continue;
    const text = String(form[field.key] ?? '');
    if (field.required && !text.trim()) return { key: field.key, why: field.required };
    const lengthError = isTextInputField(field) ? excessLengthText(text, maxLengthOf(field)) : '';
    if (lengthError) return { key: field.key, why: `${field.label.replace(' *', '')}: ${lengthError}` };
  }
  return null;
}

export const maxLengthOf = ({ maxCharacters, multiline }: TextInputField) =>
  maxCharacters ?? (multiline ? MAX_INPUT_LENGTHS.text : MAX_INPUT_LENGTHS.line);

/** Groups the fields into lines. Two half-width fields in sequence share one. */
export function fieldRowsOf(fields: readonly FormField[]): FormField[][] {
  const isHalf = (field?: FormField) => !!field && isTextInputField(field) && !!field.isHalfWidth;
  const fieldRows: FormField[][] = [];
  for (const field of fields) {
    const lastRow = fieldRows.at(-1);
    if (lastRow?.length === 1 && isHalf(lastRow[0]) && isHalf(field)) lastRow.push(field);
    else fieldRows.push([field]);
  }
  return fieldRows;
}
