/*
 * Lets the user pick a day and then an hour, and reports both as one text. The parent owns that
 * text; it is taken apart on each render and joined again after each pick.
 */
import { StyleSheet, View } from 'react-native';
import { clock } from '../../core/time/time';
import { SPACING } from '../../theme';
import { DayButton } from '../../ui/form/DayButton';
import { Group } from '../../ui/form/Group';
import { TimeButton } from '../../ui/form/TimeButton';

interface MomentFieldProps {
  label: string;
  /** "2026-12-31T20:00", or nothing yet. */
  value: string;
  onChange: (value: string) => void;
}

/**
 * Fills in for a missing time, so picking just a day already gives a complete value such as
 * "2026-12-31T20:00".
 */
const EVENING = '20:00';

/** A day and an hour, chosen side by side. */
export function MomentField({ label, value, onChange }: MomentFieldProps) {
  // The time part is optional in the pattern. If nothing matches, as for an empty value, the day
  // becomes "" and the time button isn't shown; clearing the day leads to the same state.
  const [day = '', time = EVENING] = /^(\d{4}-\d\d-\d\d)(?:T(\d\d:\d\d))?/.exec(value)?.slice(1) ?? [];
  const [hour, minute] = time.split(':').map(Number);
  return (
    <Group label={label}>
      <View style={styles.row}>
        <DayButton
          label="Day"
          empty="Choose a day"
          day={day || null}
          onPick={(picked) => onChange(`${picked}T${time}`)}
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
            onPick={(...picked) => onChange(`${day}T${clock(...picked)}`)}
            style={styles.half}
          />
        )}
      </View>
    </Group>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: SPACING.sm },
  half: { flex: 1, minWidth: 0 },
});
