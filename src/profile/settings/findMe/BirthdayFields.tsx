import { useRef } from 'react';
import { StyleSheet, type TextInputInstance, View } from 'react-native';
import { useMinute } from '../../../core/hooks/useMinute';
import { parseBirthday } from '../../../shell/session/accountRules';
import { MinorNote } from '../../../shell/session/MinorNote';
import { SPACING } from '../../../theme';
import { Text } from '../../../ui/Text';
import { TextField } from '../../../ui/TextField';

/** Shown wherever the year of birth is entered. */
export const AGE_SEARCH_NOTE = 'Others can look for people of about your age. They never see the year.';

const DATE_PARTS = [
  { label: 'Day', placeholder: 'DD', length: 2 },
  { label: 'Month', placeholder: 'MM', length: 2 },
  { label: 'Year', placeholder: 'YYYY', length: 4 },
];

interface BirthdayFieldsProps {
  /** Day, month and year as typed. */
  birthday: string[];
  /** The typed date differs from the stored one. */
  isNew: boolean;
  onChange: (birthday: string[]) => void;
  /** Explains what others learn from the birthday. */
  note?: string;
  /** The sheet asks for nothing else: its title replaces the label, and typing can start at once. */
  isOnlyField?: boolean;
}

export function BirthdayFields({
  birthday,
  isNew,
  onChange,
  note = AGE_SEARCH_NOTE,
  isOnlyField,
}: BirthdayFieldsProps) {
  const fields = useRef<(TextInputInstance | null)[]>([]);
  const now = useMinute();
  const newBirthday = isNew && parseBirthday(birthday, now);
  const type = (at: number, text: string) => {
    const { length } = DATE_PARTS[at];
    const digits = text.replace(/\D/g, '').slice(0, length);
    const before = birthday[at];
    onChange(birthday.map((part, partIndex) => (partIndex === at ? digits : part)));
    if (digits.length === length && digits.length > before.length) fields.current[at + 1]?.focus();
  };
  return (
    <View role="group" aria-label="Birthday" style={styles.group}>
      {!isOnlyField && <Text variant="over">Birthday</Text>}
      <Text variant="caption">We’ll celebrate your birthday with you — your year stays private.</Text>
      <Text variant="caption">{note}</Text>
      <View style={styles.row}>
        {DATE_PARTS.map(({ label, placeholder, length }, index) => (
          <TextField
            key={label}
            ref={(field) => {
              fields.current[index] = field;
            }}
            label={label}
            hideLabel
            placeholder={placeholder}
            value={birthday[index]}
            onChangeText={(text) => type(index, text)}
            keyboardType="number-pad"
            autoFocus={isOnlyField && index === 0}
            style={{ flex: length === 4 ? 1.35 : 1 }}
          />
        ))}
      </View>
      {newBirthday && 'birth_date' in newBirthday && <MinorNote born={newBirthday} />}
    </View>
  );
}

const styles = StyleSheet.create({
  group: { gap: 6 },
  row: { flexDirection: 'row', gap: SPACING.sm },
});
