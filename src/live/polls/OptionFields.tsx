/*
 * Edits a list of option texts that belongs to the parent. Each change, removal or addition builds
 * a new array and hands it to onChange; the fields show the result once it returns as a prop.
 * Limits are kept by hiding the buttons for removing and adding.
 */
import { StyleSheet, View } from 'react-native';
import { SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { IconButton } from '../../ui/IconButton';
import { TextField } from '../../ui/TextField';

/**
 * At this length the remove buttons disappear: dropping 'B' from ['A', 'B', 'C'] leaves ['A', 'C']
 * and no way to remove more.
 */
const LEAST = 2;

interface OptionFieldsProps {
  options: readonly string[];
  onChange: (options: string[]) => void;
  /** How many there may be, */
  most: number;
  /** and how many letters each may have. */
  letters: number;
  /**
   * Gets the position counted from 1, like the labels.
   */
  placeholder: (number: number) => string;
}

/** What people can choose from, while the poll is being written. */
export function OptionFields({ options, onChange, most, letters, placeholder }: OptionFieldsProps) {
  const roles = useRoles();
  // Rows are keyed by position because texts may be empty or equal. After a removal, later texts
  // move up one row.
  return (
    <View style={styles.options}>
      {options.map((option, at) => (
        <View key={at} style={styles.row}>
          <TextField
            hideLabel
            label={`Option ${at + 1}`}
            placeholder={placeholder(at + 1)}
            maxLength={letters}
            value={option}
            onChangeText={(text) => onChange(options.map((one, place) => (place === at ? text : one)))}
            style={styles.field}
          />
          {options.length > LEAST && (
            <IconButton
              kind="plain"
              icon="x"
              label={`Remove option ${at + 1}`}
              color={roles.ink(roles.danger)}
              onPress={() => onChange(options.filter((_, place) => place !== at))}
            />
          )}
        </View>
      ))}
      {options.length < most && (
        <Button
          kind="ghost"
          icon="plus"
          label="Add option"
          onPress={() => onChange([...options, ''])}
          style={styles.add}
        />
      )}
    </View>
  );
}

/**
 * The field takes the width that the remove button leaves.
 */
const styles = StyleSheet.create({
  options: { gap: SPACING.sm },
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACING.xs },
  field: { flex: 1, minWidth: 0 },
  add: { alignSelf: 'flex-start' },
});
