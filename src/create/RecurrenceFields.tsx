/*
 * Edits how an event repeats: by weekdays, at an interval or on dates picked by hand. The repeat
 * type decides which controls appear, and all of them write to the shared form, from which the
 * summary at the end is computed again. Switching the type or turning recurrence off passes on
 * that one field only, without resetting the others. Weekdays are stored as numbers that index the
 * name lists.
 */
import { StyleSheet, View } from 'react-native';
import { shortDate } from '../core/time/dates';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../theme';
import { ChipRow } from '../ui/ChipRow';
import { CheckboxRow } from '../ui/form/CheckboxRow';
import { DateButton } from '../ui/form/DateButton';
import { FieldGroup } from '../ui/form/FieldGroup';
import { Icon } from '../ui/Icon';
import { Pill } from '../ui/Pill';
import { Text } from '../ui/Text';
import type { PostForm, RecurrenceType } from './postForm';
import { RemovableChip } from './RemovableChip';
import { nextDateOnOtherWeekday, recurrenceSummary, SHORT_WEEKDAYS } from './recurrence';

const RECURRENCE_TYPE_OPTIONS: { key: RecurrenceType; label: string }[] = [
  { key: 'weekly', label: 'Weekly' },
  { key: 'monthly', label: 'Monthly' },
  { key: 'annually', label: 'Annually' },
  { key: 'custom', label: 'Custom' },
];
/**
 * Makes interval chips with the number as a string key. For weeks, 1 becomes "Week" and 2 becomes
 * "2 Wks", so together with the "Every" label they read as a phrase.
 */
const toIntervalOptions = (numbers: number[], singular: string, plural: string) =>
  numbers.map((number) => ({ key: String(number), label: number === 1 ? singular : `${number} ${plural}` }));
/**
 * Only weekly and monthly have intervals. The missing entries for annually and custom are what
 * hides the "Every" group.
 */
const INTERVAL_OPTIONS: Partial<Record<RecurrenceType, { key: string; label: string }[]>> = {
  weekly: toIntervalOptions([1, 2, 3, 4], 'Week', 'Wks'),
  monthly: toIntervalOptions([1, 2, 3, 6], 'Month', 'Months'),
};

interface RecurrenceFieldsProps {
  form: PostForm;
  /**
   * Takes partial changes, so the caller must merge them into the form.
   */
  set: (changes: Partial<PostForm>) => void;
}

export function RecurrenceFields({ form, set }: RecurrenceFieldsProps) {
  const colors = useColors();
  const { isRecurring, recurrence_type, recurrence_interval, recurrence_days, customDates } = form;
  // Undefined for types without intervals, which the render below uses as its condition.
  const choices = INTERVAL_OPTIONS[recurrence_type];
  // Worked out from the whole form. When it is empty, the note about the changed weekday is left
  // out.
  const next = nextDateOnOtherWeekday(form);
  // Chip keys are strings but the interval is stored as a number, so 2 goes out as "2" and comes
  // back through Number. Adding a custom date goes through a Set, so picking the same day twice
  // keeps one entry and the chip keys stay unique, and the list is then sorted as text. Custom
  // dates replace the series end date, since a list of dates ends by itself. Both date buttons
  // start from the event's picked date.
  return (
    <>
      <CheckboxRow
        title="Recurring Event"
        caption="Weekly, monthly, annually or custom dates"
        icon="repeat"
        value={isRecurring}
        onChange={(isOn) => set({ isRecurring: isOn })}
      />
      {isRecurring && (
        <View style={[styles.panel, { backgroundColor: colors.fill }]}>
          <FieldGroup label="Repeat Type">
            <ChipRow
              wrap
              small
              label="Repeat Type"
              options={RECURRENCE_TYPE_OPTIONS}
              value={recurrence_type}
              onChange={(type) => set({ recurrence_type: type })}
            />
          </FieldGroup>
          {recurrence_type === 'weekly' && (
            <FieldGroup label="Repeat on">
              <WeekdayPicker days={recurrence_days} onChange={(days) => set({ recurrence_days: days })} />
            </FieldGroup>
          )}
          {choices && (
            <FieldGroup label="Every">
              <ChipRow
                wrap
                small
                label="Every"
                options={choices}
                value={String(recurrence_interval)}
                onChange={(interval) => set({ recurrence_interval: Number(interval) })}
              />
            </FieldGroup>
          )}
          {recurrence_type === 'custom' ? (
            <FieldGroup label={`Event Dates (${customDates.length})`}>
              {customDates.length > 0 && (
                <View style={styles.dates}>
                  {customDates.map((day) => (
                    <RemovableChip
                      key={day}
                      label={shortDate(day, { year: true })}
                      onRemove={() =>
                        set({ customDates: customDates.filter((customDate) => customDate !== day) })
                      }
                    />
                  ))}
                </View>
              )}
              <DateButton
                label="Another date"
                empty="Add Date"
                icon="plus"
                day={null}
                from={form.pickedDate}
                onPick={(day) => set({ customDates: [...new Set([...customDates, day])].sort() })}
              />
            </FieldGroup>
          ) : (
            <FieldGroup label="Series End Date (Optional)">
              <DateButton
                label="Series end date"
                empty="No end date"
                day={form.recurrenceEndDate}
                from={form.pickedDate}
                onPick={(day) => set({ recurrenceEndDate: day })}
                onClear={() => set({ recurrenceEndDate: null })}
              />
            </FieldGroup>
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

/**
 * Must stay in the same order as SHORT_WEEKDAYS, because the picker reads both with one index,
 * where 0 is Sunday.
 */
const WEEKDAY_NAMES = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];

/**
 * Toggles weekdays and hands the caller a new array, never changing the one it was given. The
 * pills show just the first letter, so Tuesday and Thursday look alike, and the full name is given
 * as the accessibility label to tell them apart.
 */
function WeekdayPicker({ days, onChange }: { days: number[]; onChange: (days: number[]) => void }) {
  return (
    <View role="group" aria-label="Repeat on" style={styles.week}>
      {SHORT_WEEKDAYS.map((name, day) => {
        // Also decides what a press does. With days [5], pressing 1 gives [5, 1] and pressing 5
        // gives an empty array. New days go at the end, so readers of the list can't rely on it
        // being sorted.
        const selected = days.includes(day);
        return (
          <Pill
            key={name}
            role="checkbox"
            soft
            label={name[0]}
            accessibilityLabel={WEEKDAY_NAMES[day]}
            selected={selected}
            onPress={() => onChange(selected ? days.filter((weekday) => weekday !== day) : [...days, day])}
            style={styles.weekday}
          />
        );
      })}
    </View>
  );
}

/**
 * The weekday pills share the row's width equally, and dropping their side padding leaves room for
 * the letter on narrow screens.
 */
const styles = StyleSheet.create({
  panel: { borderRadius: RADIUS.glass, padding: SPACING.md, gap: SPACING.md },
  dates: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  summary: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  text: { flex: 1 },
  week: { flexDirection: 'row', gap: ROW_GAP / 2 },
  weekday: { flex: 1, paddingHorizontal: 0 },
});
