import { StyleSheet, View, type ViewInstance } from 'react-native';
import { useToday } from '../core/hooks/useMinute';
import { addDays } from '../core/time/time';
import { SPACING } from '../theme';
import { DayButton } from '../ui/form/DayButton';
import { Group } from '../ui/form/Group';
import { TimeButton } from '../ui/form/TimeButton';
import { Text } from '../ui/Text';
import { isDateMissing, MAX_DAYS } from './checks';
import { dayCount, lateEnd, morningEnd, nightStart, startingAt } from './days';
import type { PostEvent } from './usePostEvent';

interface WhenFieldsProps {
  post: PostEvent;
  keep: (row: ViewInstance | null) => void;
}

/** When it begins and when it is over. */
export function WhenFields({ post, keep }: WhenFieldsProps) {
  const { form, set, errorText, isFilled, setStartDate, setEndDate } = post;
  const today = useToday();
  const ending = morningEnd(form) ?? lateEnd(form);
  const night = nightStart(form.pickedDate, form.pickedHour, form.timeSet);
  return (
    <Group label="Date & Time *" valid={isFilled('pickedDate', 'timeSet', 'endTimeSet')}>
      <View ref={keep} collapsable={false} style={styles.row}>
        <DayButton
          label="Date"
          empty="Pick date"
          day={form.pickedDate}
          fault={!!errorText && isDateMissing(form)}
          from={addDays(today, 1 - MAX_DAYS)}
          onPick={setStartDate}
          style={styles.part}
        />
        <TimeButton
          label="Start time"
          empty="Start"
          hour={form.pickedHour}
          minute={form.pickedMinute}
          isSet={form.timeSet}
          onPick={(hour, minute) =>
            set(startingAt(form, hour, minute, dayCount(form.pickedDate, form.endDate)))
          }
          onClear={() => set({ timeSet: false })}
          style={styles.part}
        />
        <TimeButton
          label="End time"
          empty="End (opt)"
          hour={form.endHour ?? form.pickedHour}
          minute={form.endMinute ?? 0}
          isSet={form.endTimeSet && form.endHour !== null}
          onPick={(endHour, endMinute) => set({ endHour, endMinute, endTimeSet: true })}
          onClear={() => set({ endTimeSet: false })}
          style={styles.part}
        />
      </View>
      <DayButton
        label="End date"
        empty="End date — optional, for multi-day events"
        before="Ends "
        day={form.endDate}
        from={form.pickedDate && form.pickedDate > today ? form.pickedDate : null}
        onPick={setEndDate}
        onClear={() => set({ endDate: null })}
      />
      {night && <Text variant="caption">{night}</Text>}
      {ending && <Text variant="caption">{ending}</Text>}
    </Group>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  part: { flexGrow: 1 },
});
