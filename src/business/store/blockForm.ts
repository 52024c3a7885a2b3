import { normalizeUrl } from '../../core/text/normalizeUrl';
import { listInConfig, textOf } from './blockConfig';
import { type BlockField, blockFieldsOf, type ListBlockField } from './blockFields';
import type { BlockConfig } from './blockTypes';

/** Values typed for a list entry that isn't added yet. */
export type BlockEntry = Record<string, string>;

const isListField = (field: BlockField): field is ListBlockField => field.kind === 'entries';

const completeLink = (field: { inputMode?: string }, text: string) =>
  field.inputMode === 'url' ? normalizeUrl(text) : text;

/** Appends the typed entry. Returns the config unchanged if the first input is empty. */
export function appendEntry(config: BlockConfig, field: ListBlockField, entry: BlockEntry): BlockConfig {
  if (!entry[field.inputs[0].key]?.trim()) return config;
  const filled = Object.fromEntries(
    field.inputs.map((input) => [input.key, completeLink(input, (entry[input.key] ?? '').trim())]),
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

/** Returns the config to store: completes links and adds an entry that was typed but not added. */
export function toStoredConfig(type: string, config: BlockConfig, entry: BlockEntry): BlockConfig {
  let result = config;
  for (const field of blockFieldsOf(type)) {
    if (isListField(field)) result = appendEntry(result, field, entry);
    else if ('inputMode' in field && field.inputMode === 'url' && textOf(result, field.key))
      result = { ...result, [field.key]: normalizeUrl(textOf(result, field.key)) };
  }
  return result;
}
