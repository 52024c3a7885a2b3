/*
 * Edits a day and a time that are kept together in one string. The field stores nothing: it parses
 * the value on each render, and a pick in either button sends a newly joined string to the parent.
 */
import { StyleSheet, View } from 'react-native';
import { formatClock } from '../../core/time/time';
import { SPACING } from '../../theme';
import { DateButton } from '../../ui/form/DateButton';
import { FieldGroup } from '../../ui/form/FieldGroup';
import { TimeButton } from '../../ui/form/TimeButton';

interface DateTimeFieldProps {
  label: string;
  /** "2026-12-31T20:00", or an empty string. */
  value: string;
  onChange: (value: string) => void;
}

const DEFAULT_TIME = '20:00';

export function DateTimeField({ label, value, onChange }: DateTimeFieldProps) {
  // "2026-12-31T20:00" splits into the day and "20:00". With a day alone, the time group is
  // undefined and the default applies. Text that doesn't match leaves the day empty, which hides
  // the time button until a day is picked.
  const [day = '', time = DEFAULT_TIME] = /^(\d{4}-\d\d-\d\d)(?:T(\d\d:\d\d))?/.exec(value)?.slice(1) ?? [];
  const [hour, minute] = time.split(':').map(Number);
  return (
    <FieldGroup label={label}>
      <View style={styles.row}>
        <DateButton
          label="Day"
          empty="Choose a day"
          day={day || null}
          onPick={(pickedValue) => onChange(`${pickedValue}T${time}`)}
          onClear={() => onChange('')}
          style={styles.half}
        />
        {!!day && (
          <TimeButton
            isSet
            icon="clock"
            label="Time"
            empty="Choose a time"
            hour={hour}
            minute={minute}
            onPick={(...pickedValue) => onChange(`${day}T${formatClock(...pickedValue)}`)}
            style={styles.half}
          />
        )}
      </View>
    </FieldGroup>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: SPACING.sm },
  half: { flex: 1, minWidth: 0 },
});
