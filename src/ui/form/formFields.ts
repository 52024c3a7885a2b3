import type { KeyboardTypeOptions } from 'react-native';
import { excessLengthText, MAX_INPUT_LENGTHS } from '../../core/text/limits';

interface BaseField {
  /** The column that it fills. */
  key: string;
  /** With a star where it has to be filled. */
  label: string;
}

interface TextInputField extends BaseField {
  kind?: 'text';
  placeholder?: string;
  /** What is told when it is empty. */
  required?: string;
  multiline?: boolean;
  keyboard?: KeyboardTypeOptions;
  /** "20:00", typed as people write it. */
  isTime?: boolean;
  /** A name such as "@handle", which no keyboard corrects. */
  isHandle?: boolean;
  hint?: string;
  /** Shares its line with the half beside it. */
  isHalfWidth?: boolean;
  start?: string;
  /** How many letters are stored. */
  maxCharacters?: number;
}

interface ChoiceField extends BaseField {
  kind: 'choice';
  options: readonly { key: string; label: string }[];
  required?: string;
  start?: string;
  /** What an old row without one counts as. */
  missing?: string;
  /** Other fields that a choice fills in, whatever stood there. */
  fills?: (chosen: string) => FormValues;
}

interface CheckboxField extends BaseField {
  kind: 'tick';
  start: boolean;
}

/** One field of a form that is laid out by a table. */
export type FormField = TextInputField | ChoiceField | CheckboxField;

/** What is typed and chosen, by column. */
export type FormValuesOf<Fields extends readonly FormField[]> = {
  [F in Fields[number] as F['key']]: F extends CheckboxField ? boolean : string;
};
export type FormValues = Record<string, string | boolean>;

export const isTextInputField = (field: FormField): field is TextInputField =>
  !field.kind || field.kind === 'text';

/** Choices that read as they are stored, unless they are given other words. */
export const optionsOf = (keys: readonly string[], labelOf = (key: string) => key) =>
  keys.map((key) => ({ key, label: labelOf(key) }));

export const emptyForm = (fields: readonly FormField[]): FormValues =>
  Object.fromEntries(fields.map(({ key, start = '' }) => [key, start]));

/** The form as a stored row fills it. */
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

/** What the form says otherwise than the row did: the rest may have been changed by somebody else since. */
export const changedValues = (fields: readonly FormField[], row: object, form: FormValues): FormValues =>
  Object.fromEntries(
    fields
      .map(({ key }) => [key, form[key]] as const)
      .filter(([key, value]) => String((row as Record<string, unknown>)[key] ?? '') !== String(value)),
  );

/** The first field that can't be stored so, and why. */
export function findProblem(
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

/** The fields line by line: two halves that follow each other stand side by side. */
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
