import { StyleSheet, View } from 'react-native';
import { RADIUS, SPACING, useRoles } from '../theme';
import { Button } from '../ui/Button';
import { ChipRow } from '../ui/ChipRow';
import { Group } from '../ui/form/Group';
import { Text } from '../ui/Text';
import { TextField } from '../ui/TextField';
import type { Slot } from './form';
import { isWhole, SLOT_FIELDS } from './slots';

interface SlotFormProps {
  slot: Slot;
  /** How many days the event lasts. */
  days: number;
  onChange: (changes: Partial<Slot>) => void;
  onAdd: () => void;
  onCancel: () => void;
}

/** One part of the programme, while it is being written. */
export function SlotForm({ slot, days, onChange, onAdd, onCancel }: SlotFormProps) {
  const roles = useRoles();
  return (
    <View style={[styles.panel, { backgroundColor: roles.fill }]}>
      <Text variant="row">New Schedule Slot</Text>
      {SLOT_FIELDS.map(({ key, label, most }) => (
        <TextField
          key={key}
          hideLabel
          label={label}
          placeholder={label}
          most={most}
          value={slot[key]}
          onChangeText={(text) => onChange({ [key]: text })}
        />
      ))}
      {days > 1 && (
        <Group label="Which day?">
          <ChipRow
            wrap
            small
            label="Which day?"
            options={Array.from({ length: days }, (_, at) => ({
              key: String(at + 1),
              label: `Day ${at + 1}`,
            }))}
            value={String(slot.day ?? 1)}
            onChange={(day) => onChange({ day: Number(day) })}
          />
        </Group>
      )}
      <View style={styles.buttons}>
        <Button kind="secondary" label="Cancel" onPress={onCancel} style={styles.button} />
        <Button
          kind="soft"
          icon="check"
          label="Add"
          disabled={!isWhole(slot)}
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
