import type { KeyboardTypeOptions } from 'react-native';
import { MOST_TYPED, tooLong } from '../../core/text/limits';

interface OneField {
  /** The column that it fills. */
  key: string;
  /** With a star where it has to be filled. */
  label: string;
}

interface TypedField extends OneField {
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
  half?: boolean;
  start?: string;
  /** How many letters are stored. */
  most?: number;
}

interface ChosenField extends OneField {
  kind: 'choice';
  options: readonly { key: string; label: string }[];
  required?: string;
  start?: string;
  /** What an old row without one counts as. */
  missing?: string;
  /** Other fields that a choice fills in, whatever stood there. */
  fills?: (chosen: string) => AnyForm;
}

interface TickedField extends OneField {
  kind: 'tick';
  start: boolean;
}

/** One field of a form that is laid out by a table. */
export type FormField = TypedField | ChosenField | TickedField;

/** What is typed and chosen, by column. */
export type FormOf<Fields extends readonly FormField[]> = {
  [F in Fields[number] as F['key']]: F extends TickedField ? boolean : string;
};
export type AnyForm = Record<string, string | boolean>;

export const isTyped = (field: FormField): field is TypedField => !field.kind || field.kind === 'text';

/** Choices that read as they are stored, unless they are given other words. */
export const optionsOf = (keys: readonly string[], labelOf = (key: string) => key) =>
  keys.map((key) => ({ key, label: labelOf(key) }));

export const emptyForm = (fields: readonly FormField[]): AnyForm =>
  Object.fromEntries(fields.map(({ key, start = '' }) => [key, start]));

/** The form as a stored row fills it. */
export function formOfRow(fields: readonly FormField[], row: object): AnyForm {
  const stored = row as Record<string, unknown>;
  return Object.fromEntries(
    fields.map((field) => {
      const value = stored[field.key];
      if (field.kind === 'tick') return [field.key, typeof value === 'boolean' ? value : field.start];
      const missing = field.kind === 'choice' ? (field.missing ?? '') : '';
      return [field.key, value === null || value === undefined || value === '' ? missing : String(value)];
    }),
  );
}

/** What the form says otherwise than the row did: the rest may have been changed by somebody else since. */
export const changedIn = (fields: readonly FormField[], row: object, form: AnyForm): AnyForm =>
  Object.fromEntries(
    fields
      .map(({ key }) => [key, form[key]] as const)
      .filter(([key, value]) => String((row as Record<string, unknown>)[key] ?? '') !== String(value)),
  );

/** The first field that can't be stored so, and why. */
export function faultIn(fields: readonly FormField[], form: AnyForm): { key: string; why: string } | null {
  for (const field of fields) {
    if (field.kind === 'tick') continue;
    const text = String(form[field.key] ?? '');
    if (field.required && !text.trim()) return { key: field.key, why: field.required };
    const excess = isTyped(field) ? tooLong(text, mostOf(field)) : '';
    if (excess) return { key: field.key, why: `${field.label.replace(' *', '')}: ${excess}` };
  }
  return null;
}

export const mostOf = ({ most, multiline }: TypedField) =>
  most ?? (multiline ? MOST_TYPED.text : MOST_TYPED.line);

/** The fields line by line: two halves that follow each other stand side by side. */
export function linesOf(fields: readonly FormField[]): FormField[][] {
  const isHalf = (field?: FormField) => !!field && isTyped(field) && !!field.half;
  const lines: FormField[][] = [];
  for (const field of fields) {
    const last = lines.at(-1);
    if (last?.length === 1 && isHalf(last[0]) && isHalf(field)) last.push(field);
    else lines.push([field]);
  }
  return lines;
}
