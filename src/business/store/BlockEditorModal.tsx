import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { changesOf } from '../../core/changesOf';
import { useBusy } from '../../core/hooks/useBusy';
import { useDraft } from '../../core/hooks/useDraft';
import type { PageBlock } from '../../data/business/storeManager';
import { GUTTER, ROW_GAP } from '../../theme';
import { Button } from '../../ui/Button';
import { ChipRow } from '../../ui/ChipRow';
import { Group } from '../../ui/form/Group';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { type BlockField, fieldsOf } from './blockFields';
import { type Entry, toStore } from './blockForm';
import { type BlockConfig, kindOf } from './blockKinds';
import { configOf, textOf } from './config';
import { EntryList } from './EntryList';
import { MomentField } from './MomentField';

interface BlockEditorModalProps {
  block: PageBlock;
  onClose: () => void;
  /** `start` is what the form began with. Resolves to whether it was stored. */
  onSave: (config: BlockConfig, start: BlockConfig) => Promise<boolean>;
}

/** What one block says. It stays open, and on this device, until it is stored. */
export function BlockEditorModal({ block, onClose, onSave }: BlockEditorModalProps) {
  const [start] = useState(() => configOf(block.config));
  const [config, setConfig] = useState(start);
  const [entry, setEntry] = useState<Entry>({});
  const [isSaving, startSaving, endSaving] = useBusy();
  const { clearDraft } = useDraft(
    `draft:block:${block.id}`,
    () => ({ config: changesOf(config, start), entry }),
    (kept: { config?: BlockConfig; entry?: Entry }) => {
      setConfig((now) => ({ ...now, ...kept.config }));
      setEntry(kept.entry ?? {});
    },
  );
  const fields = fieldsOf(block.block_type);

  async function save() {
    if (!startSaving()) return;
    const isStored = await onSave(toStore(block.block_type, config, entry), start);
    endSaving();
    if (!isStored) return;
    clearDraft();
    onClose();
  }

  const draw = (field: BlockField) => {
    const { key, label } = field;
    const put = (value: string) => setConfig((now) => ({ ...now, [key]: value }));
    switch (field.kind) {
      case 'entries':
        return (
          <EntryList
            key={key}
            field={field}
            config={config}
            entry={entry}
            onEntry={setEntry}
            onChange={setConfig}
          />
        );
      case 'choice':
        return (
          <Group key={key} label={label}>
            <ChipRow
              wrap
              label={label}
              options={field.options.map((option) => ({ key: option, label: option.toUpperCase() }))}
              value={textOf(config, key)}
              onChange={put}
            />
          </Group>
        );
      case 'moment':
        return <MomentField key={key} label={label} value={textOf(config, key)} onChange={put} />;
      default:
        return (
          <TextField
            key={key}
            label={label}
            placeholder={field.placeholder}
            multiline={field.multiline}
            inputMode={field.inputMode}
            autoCapitalize={field.inputMode ? 'none' : undefined}
            most={field.multiline ? 5000 : 2000}
            value={textOf(config, key)}
            onChangeText={put}
          />
        );
    }
  };

  return (
    <Sheet
      title={`Edit ${kindOf(block.block_type)?.label ?? ''}`.trim()}
      closeOnVeil={false}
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
