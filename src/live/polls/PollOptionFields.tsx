/*
 * Lets the poll form edit its options without holding them itself. Every edit passes a new array
 * to onChange, and the fields follow when the parent returns it. The number of options stays in
 * range because the buttons for removing and adding are shown only while there is room.
 */
import { StyleSheet, View } from 'react-native';
import { SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { IconButton } from '../../ui/IconButton';
import { TextField } from '../../ui/TextField';

/**
 * Matches the number of options that the poll form requires before posting.
 */
const MIN_OPTIONS = 2;

interface PollOptionFieldsProps {
  options: readonly string[];
  onChange: (options: string[]) => void;
  maxOptions: number;
  /** Maximum length of an option. */
  maxLength: number;
  placeholder: (number: number) => string;
}

/**
 * Edits by position, so equal or empty texts don't affect each other. With a maximum of 6, the add
 * button disappears at the sixth option and returns after a removal. Blank and duplicate texts are
 * allowed here, as the form drops them when posting.
 */
export function PollOptionFields({
  options,
  onChange,
  maxOptions,
  maxLength,
  placeholder,
}: PollOptionFieldsProps) {
  const colors = useColors();
  return (
    <View style={styles.options}>
      {options.map((option, index) => (
        <View key={index} style={styles.row}>
          <TextField
            hideLabel
            label={`Option ${index + 1}`}
            placeholder={placeholder(index + 1)}
            maxLength={maxLength}
            value={option}
            onChangeText={(text) =>
              onChange(options.map((optionText, optionIndex) => (optionIndex === index ? text : optionText)))
            }
            style={styles.field}
          />
          {options.length > MIN_OPTIONS && (
            <IconButton
              kind="plain"
              icon="x"
              label={`Remove option ${index + 1}`}
              color={colors.ink(colors.danger)}
              onPress={() => onChange(options.filter((_, optionIndex) => optionIndex !== index))}
            />
          )}
        </View>
      ))}
      {options.length < maxOptions && (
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
 * The add button keeps to the left instead of filling the row.
 */
const styles = StyleSheet.create({
  options: { gap: SPACING.sm },
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACING.xs },
  field: { flex: 1, minWidth: 0 },
  add: { alignSelf: 'flex-start' },
});
