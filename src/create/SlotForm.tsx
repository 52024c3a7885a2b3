import { StyleSheet, View } from 'react-native';
import { RADIUS, SPACING, useColors } from '../theme';
import { Button } from '../ui/Button';
import { ChipRow } from '../ui/ChipRow';
import { FieldGroup } from '../ui/form/FieldGroup';
import { Text } from '../ui/Text';
import { TextField } from '../ui/TextField';
import type { SlotValues } from './postForm';
import { isSlotComplete, SLOT_FIELDS } from './scheduleSlots';

interface SlotFormProps {
  slot: SlotValues;
  /** Number of days the event lasts. */
  days: number;
  onChange: (changes: Partial<SlotValues>) => void;
  onAdd: () => void;
  onCancel: () => void;
}

export function SlotForm({ slot, days, onChange, onAdd, onCancel }: SlotFormProps) {
  const colors = useColors();
  return (
    <View style={[styles.panel, { backgroundColor: colors.fill }]}>
      <Text variant="row">New Schedule Slot</Text>
      {SLOT_FIELDS.map(({ key, label, maxLength }) => (
        <TextField
          key={key}
          hideLabel
          label={label}
          placeholder={label}
          characterLimit={maxLength}
          value={slot[key]}
          onChangeText={(text) => onChange({ [key]: text })}
        />
      ))}
      {days > 1 && (
        <FieldGroup label="Which day?">
          <ChipRow
            wrap
            small
            label="Which day?"
            options={Array.from({ length: days }, (_, index) => ({
              key: String(index + 1),
              label: `Day ${index + 1}`,
            }))}
            value={String(slot.day ?? 1)}
            onChange={(day) => onChange({ day: Number(day) })}
          />
        </FieldGroup>
      )}
      <View style={styles.buttons}>
        <Button kind="secondary" label="Cancel" onPress={onCancel} style={styles.button} />
        <Button
          kind="soft"
          icon="check"
          label="Add"
          disabled={!isSlotComplete(slot)}
          onPress={onAdd}
          style={[styles.button, styles.add]}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { borderRadius: RADIUS.glass, padding: SPACING.md, gap: 10 },
  buttons: { flexDirection: 'row', gap: SPACING.sm },
  button: { flex: 1 },
  add: { minHeight: 50 },
});
