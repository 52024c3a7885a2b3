import { normalizeUrl } from '../../core/text/normalizeUrl';
import { listInConfig, textOf } from './blockConfig';
import { type BlockField, blockFieldsOf, type ListBlockField } from './blockFields';
import type { BlockConfig } from './blockTypes';

/** What stands in the inputs of the one list that a block has, and isn't added yet. */
export type BlockEntry = Record<string, string>;

const isListField = (field: BlockField): field is ListBlockField => field.kind === 'entries';

const completed = (field: { inputMode?: string }, text: string) =>
  field.inputMode === 'url' ? normalizeUrl(text) : text;

/** The settings with what stands in the inputs at the end of the list; the same ones while its first input is empty. */
export function appendEntry(config: BlockConfig, field: ListBlockField, entry: BlockEntry): BlockConfig {
  if (!entry[field.inputs[0].key]?.trim()) return config;
  const filled = Object.fromEntries(
    field.inputs.map((input) => [input.key, completed(input, (entry[input.key] ?? '').trim())]),
  );
  return {
    ...config,
    [field.key]: [...(listInConfig(config, field.key) ?? []), field.make?.(filled) ?? filled],
  };
}

export const removeEntry = (config: BlockConfig, field: ListBlockField, entryIndex: number): BlockConfig => ({
  ...config,
  [field.key]: (listInConfig(config, field.key) ?? []).filter((_, index) => index !== entryIndex),
});

/** As it is stored: links complete, and with the entry that somebody typed but forgot to add. */
export function toStoredConfig(type: string, config: BlockConfig, entry: BlockEntry): BlockConfig {
  let result = config;
  for (const field of blockFieldsOf(type)) {
    if (isListField(field)) result = appendEntry(result, field, entry);
    else if ('inputMode' in field && field.inputMode === 'url' && textOf(result, field.key))
      result = { ...result, [field.key]: normalizeUrl(textOf(result, field.key)) };
  }
  return result;
}
