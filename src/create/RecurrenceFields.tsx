import { StyleSheet, View } from 'react-native';
import { shortDate } from '../core/time/dates';
import { RADIUS, ROW_GAP, SPACING, useRoles } from '../theme';
import { ChipRow } from '../ui/ChipRow';
import { DayButton } from '../ui/form/DayButton';
import { Group } from '../ui/form/Group';
import { TickRow } from '../ui/form/TickRow';
import { Icon } from '../ui/Icon';
import { Pill } from '../ui/Pill';
import { Text } from '../ui/Text';
import type { PostForm, RecurrenceType } from './form';
import { RemovableChip } from './RemovableChip';
import { otherWeekday, recurrenceSummary, WEEKDAYS } from './recurrence';

const TYPES: { key: RecurrenceType; label: string }[] = [
  { key: 'weekly', label: 'Weekly' },
  { key: 'monthly', label: 'Monthly' },
  { key: 'annually', label: 'Annually' },
  { key: 'custom', label: 'Custom' },
];
const intervals = (numbers: number[], one: string, many: string) =>
  numbers.map((number) => ({ key: String(number), label: number === 1 ? one : `${number} ${many}` }));
const INTERVALS: Partial<Record<RecurrenceType, { key: string; label: string }[]>> = {
  weekly: intervals([1, 2, 3, 4], 'Week', 'Wks'),
  monthly: intervals([1, 2, 3, 6], 'Month', 'Months'),
};

interface RecurrenceFieldsProps {
  form: PostForm;
  set: (changes: Partial<PostForm>) => void;
}

/** Whether it comes again, and when. */
export function RecurrenceFields({ form, set }: RecurrenceFieldsProps) {
  const roles = useRoles();
  const { isRecurring, recurrence_type, recurrence_interval, recurrence_days, customDates } = form;
  const choices = INTERVALS[recurrence_type];
  const next = otherWeekday(form);
  return (
    <>
      <TickRow
        title="Recurring Event"
        caption="Weekly, monthly, annually or custom dates"
        icon="repeat"
        value={isRecurring}
        onChange={(on) => set({ isRecurring: on })}
      />
      {isRecurring && (
        <View style={[styles.panel, { backgroundColor: roles.fill }]}>
          <Group label="Repeat Type">
            <ChipRow
              wrap
              small
              label="Repeat Type"
              options={TYPES}
              value={recurrence_type}
              onChange={(type) => set({ recurrence_type: type })}
            />
          </Group>
          {recurrence_type === 'weekly' && (
            <Group label="Repeat on">
              <Weekdays days={recurrence_days} onChange={(days) => set({ recurrence_days: days })} />
            </Group>
          )}
          {choices && (
            <Group label="Every">
              <ChipRow
                wrap
                small
                label="Every"
                options={choices}
                value={String(recurrence_interval)}
                onChange={(interval) => set({ recurrence_interval: Number(interval) })}
              />
            </Group>
          )}
          {recurrence_type === 'custom' ? (
            <Group label={`Event Dates (${customDates.length})`}>
              {customDates.length > 0 && (
                <View style={styles.dates}>
                  {customDates.map((day) => (
                    <RemovableChip
                      key={day}
                      label={shortDate(day, { year: true })}
                      onRemove={() => set({ customDates: customDates.filter((one) => one !== day) })}
                    />
                  ))}
                </View>
              )}
              <DayButton
                label="Another date"
                empty="Add Date"
                icon="plus"
                day={null}
                from={form.pickedDate}
                onPick={(day) => set({ customDates: [...new Set([...customDates, day])].sort() })}
              />
            </Group>
          ) : (
            <Group label="Series End Date (Optional)">
              <DayButton
                label="Series end date"
                empty="No end date"
                day={form.recurrenceEndDate}
                from={form.pickedDate}
                onPick={(day) => set({ recurrenceEndDate: day })}
                onClear={() => set({ recurrenceEndDate: null })}
              />
            </Group>
          )}
          <View style={styles.summary}>
            <Icon name="repeat" size={16} color="primaryInk" />
            <Text variant="row" color="primaryInk" style={styles.text}>
              {recurrenceSummary(form)}
            </Text>
          </View>
          {next && (
            <Text variant="caption" color="muted">
              The next one is on {next}. To keep the weekday, pick the dates under Custom.
            </Text>
          )}
        </View>
      )}
    </>
  );
}

const FULL = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];

function Weekdays({ days, onChange }: { days: number[]; onChange: (days: number[]) => void }) {
  return (
    <View role="group" aria-label="Repeat on" style={styles.week}>
      {WEEKDAYS.map((name, day) => {
        const selected = days.includes(day);
        return (
          <Pill
            key={name}
            role="checkbox"
            soft
            label={name[0]}
            accessibilityLabel={FULL[day]}
            selected={selected}
            onPress={() => onChange(selected ? days.filter((one) => one !== day) : [...days, day])}
            style={styles.weekday}
          />
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { borderRadius: RADIUS.glass, padding: SPACING.md, gap: SPACING.md },
  dates: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  summary: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  text: { flex: 1 },
  week: { flexDirection: 'row', gap: ROW_GAP / 2 },
  weekday: { flex: 1, paddingHorizontal: 0 },
});
