import { StyleSheet, View, type ViewInstance } from 'react-native';
import { useToday } from '../core/hooks/useMinute';
import { addDays } from '../core/time/time';
import { MAX_EVENT_DAYS } from '../data/events/eventHours';
import { SPACING } from '../theme';
import { DateButton } from '../ui/form/DateButton';
import { FieldGroup } from '../ui/form/FieldGroup';
import { TimeButton } from '../ui/form/TimeButton';
import { Text } from '../ui/Text';
import {
  changeStartTime,
  countDays,
  morningEndWarning,
  nextDayEndWarning,
  nightStartWarning,
} from './eventTimes';
import { isDateMissing } from './postProblems';
import type { PostEventForm } from './usePostEvent';

interface DateTimeFieldsProps {
  post: PostEventForm;
  problemRef: (row: ViewInstance | null) => void;
}

export function DateTimeFields({ post, problemRef }: DateTimeFieldsProps) {
  const { form, set, errorText, isFilled, setStartDate, setEndDate } = post;
  const today = useToday();
  const ending = morningEndWarning(form) ?? nextDayEndWarning(form);
  const night = nightStartWarning(form.pickedDate, form.pickedHour, form.timeSet);
  return (
    <FieldGroup label="Date & Time *" valid={isFilled('pickedDate', 'timeSet', 'endTimeSet')}>
      <View ref={problemRef} collapsable={false} style={styles.row}>
        <DateButton
          label="Date"
          empty="Pick date"
          day={form.pickedDate}
          hasError={!!errorText && isDateMissing(form)}
          from={addDays(today, 1 - MAX_EVENT_DAYS)}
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
            set(changeStartTime(form, hour, minute, countDays(form.pickedDate, form.endDate)))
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
      <DateButton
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
    </FieldGroup>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  part: { flexGrow: 1 },
});
