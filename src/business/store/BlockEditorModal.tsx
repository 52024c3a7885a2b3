/*
 * Edits the config of one page block in a form generated from the fields of its block type.
 * Changes gather in `config`, while a list entry still being typed waits in `entry`; both go into
 * the draft and into the save. On saving, `toStoredConfig` combines them, and the caller stores
 * the result and reports whether that worked. Only then are the draft removed and the sheet
 * closed.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { changedFields } from '../../core/changedFields';
import { useBusy } from '../../core/hooks/useBusy';
import { useDraft } from '../../core/hooks/useDraft';
import type { PageBlock } from '../../data/business/storeManager';
import { GUTTER, ROW_GAP } from '../../theme';
import { Button } from '../../ui/Button';
import { ChipRow } from '../../ui/ChipRow';
import { FieldGroup } from '../../ui/form/FieldGroup';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { BlockEntryList } from './BlockEntryList';
import { textOf, toBlockConfig } from './blockConfig';
import { type BlockField, blockFieldsOf } from './blockFields';
import { type BlockEntry, toStoredConfig } from './blockForm';
import { type BlockConfig, findBlockType } from './blockTypes';
import { DateTimeField } from './DateTimeField';

interface BlockEditorModalProps {
  block: PageBlock;
  onClose: () => void;
  /** `start` is the block's config when the form opened. Resolves to whether it was stored. */
  onSave: (config: BlockConfig, start: BlockConfig) => Promise<boolean>;
}

/** Form of one block. It keeps a local draft and stays open until the block is stored. */
export function BlockEditorModal({ block, onClose, onSave }: BlockEditorModalProps) {
  // Read once on opening, so it remains the baseline for the draft and for `onSave` even if
  // `block` changes meanwhile.
  const [start] = useState(() => toBlockConfig(block.config));
  const [config, setConfig] = useState(start);
  // Kept here and not in the entry list so that a half-typed entry is part of the draft and is
  // handed over on save, even if the add button was not pressed.
  const [entry, setEntry] = useState<BlockEntry>({});
  const [isSaving, startSaving, endSaving] = useBusy();
  const { clearDraft } = useDraft(
    `draft:block:${block.id}`,
    () => ({ config: changedFields(config, start), entry }),
    (draft: { config?: BlockConfig; entry?: BlockEntry }) => {
      // Draft fields are laid over the current config, so fields the draft does not mention keep
      // their values.
      setConfig((now) => ({ ...now, ...draft.config }));
      // The pending entry is replaced as a whole; a draft without one resets it to empty.
      setEntry(draft.entry ?? {});
    },
  );
  const fields = blockFieldsOf(block.block_type);

  async function save() {
    // Stops a second press from storing the block twice while a save is running.
    if (!startSaving()) return;
    const isStored = await onSave(toStoredConfig(block.block_type, config, entry), start);
    endSaving();
    // On failure the form stays open with its values and its draft, ready for another try.
    if (!isStored) return;
    clearDraft();
    onClose();
  }

  // Turns one field description into its input. The inputs other than lists write a single string
  // under the field's key through `setValue`.
  const draw = (field: BlockField) => {
    const { key, label } = field;
    const setValue = (value: string) => setConfig((now) => ({ ...now, [key]: value }));
    switch (field.kind) {
      // A list changes the config as a whole, so it gets `setConfig` directly instead of the
      // one-key `setValue`.
      case 'entries':
        return (
          <BlockEntryList
            key={key}
            field={field}
            config={config}
            entry={entry}
            onEntry={setEntry}
            onChange={setConfig}
          />
        );
      // The option text itself is the stored value; upper case is for display only.
      case 'choice':
        return (
          <FieldGroup key={key} label={label}>
            <ChipRow
              wrap
              label={label}
              options={field.options.map((option) => ({ key: option, label: option.toUpperCase() }))}
              value={textOf(config, key)}
              onChange={setValue}
            />
          </FieldGroup>
        );
      case 'moment':
        return <DateTimeField key={key} label={label} value={textOf(config, key)} onChange={setValue} />;
      // Plain text fields. Multiline ones allow 5000 characters, others 2000, and setting an
      // `inputMode` switches off automatic capitals.
      default:
        return (
          <TextField
            key={key}
            label={label}
            placeholder={field.placeholder}
            multiline={field.multiline}
            inputMode={field.inputMode}
            autoCapitalize={field.inputMode ? 'none' : undefined}
            characterLimit={field.multiline ? 5000 : 2000}
            value={textOf(config, key)}
            onChangeText={setValue}
          />
        );
    }
  };

  // A tap on the backdrop does not close this sheet, which protects unsaved input from a stray
  // touch. A block without fields gets no save button, and an unknown type leaves the title as
  // "Edit".
  return (
    <Sheet
      title={`Edit ${findBlockType(block.block_type)?.label ?? ''}`.trim()}
      closeOnBackdrop={false}
      onClose={onClose}
      footer={
        fields.length > 0 && (
          <Button icon="check" label="SAVE" haptic="medium" busy={isSaving} onPress={() => void save()} />
        )
      }
    >
      <View style={styles.form}>
        {fields.length ? fields.map(draw) : <Text color="muted">No configuration needed.</Text>}
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({ form: { gap: GUTTER, paddingBottom: ROW_GAP } });
