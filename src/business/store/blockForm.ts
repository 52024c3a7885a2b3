import { webAddress } from '../../core/text/webAddress';
import { type BlockField, type Entries, fieldsOf } from './blockFields';
import type { BlockConfig } from './blockKinds';
import { listOf, textOf } from './config';

/** What stands in the inputs of the one list that a block has, and isn't added yet. */
export type Entry = Record<string, string>;

const isEntries = (field: BlockField): field is Entries => field.kind === 'entries';

const completed = (field: { inputMode?: string }, text: string) =>
  field.inputMode === 'url' ? webAddress(text) : text;

/** The settings with what stands in the inputs at the end of the list; the same ones while its first input is empty. */
export function withEntry(config: BlockConfig, field: Entries, entry: Entry): BlockConfig {
  if (!entry[field.inputs[0].key]?.trim()) return config;
  const filled = Object.fromEntries(
    field.inputs.map((input) => [input.key, completed(input, (entry[input.key] ?? '').trim())]),
  );
  return { ...config, [field.key]: [...(listOf(config, field.key) ?? []), field.make?.(filled) ?? filled] };
}

export const withoutEntry = (config: BlockConfig, field: Entries, place: number): BlockConfig => ({
  ...config,
  [field.key]: (listOf(config, field.key) ?? []).filter((_, at) => at !== place),
});

/** As it is stored: links complete, and with the entry that somebody typed but forgot to add. */
export function toStore(type: string, config: BlockConfig, entry: Entry): BlockConfig {
  let stored = config;
  for (const field of fieldsOf(type)) {
    if (isEntries(field)) stored = withEntry(stored, field, entry);
    else if ('inputMode' in field && field.inputMode === 'url' && textOf(stored, field.key))
      stored = { ...stored, [field.key]: webAddress(textOf(stored, field.key)) };
  }
  return stored;
}
