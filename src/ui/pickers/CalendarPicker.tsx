import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { useToday } from '../../core/hooks/useMinute';
import { MONTHS, shortDate } from '../../core/time/dates';
import { calendarDate, calendarDay } from '../../core/time/time';
import { alpha, SPACING, useRoles } from '../../theme';
import { Button } from '../Button';
import { IconButton } from '../IconButton';
import { Sheet } from '../overlay/Sheet';
import { Text } from '../Text';
import { addMonths, DAY_HEADS, isSameDay, monthOf, monthWeeks, startOfDay, validDate } from './month';

export type CalendarPickerProps = {
  visible: boolean;
  onClose: () => void;
  /** Given the chosen day at local midnight; closing is up to the caller. */
  onConfirm: (date: Date) => void;
  value?: Date | null;
  /** Days before this one cannot be chosen. */
  minDate?: Date | null;
  /** Nor days after this one. */
  maxDate?: Date | null;
};

const spell = (date: Date) => shortDate(calendarDay(date), { weekday: true, year: true });

/** Where the events are: another day may have begun there. */
const useTodayThere = () => calendarDate(useToday())!;

/** A month to choose a day from. Keeps its month and choice while it is closed. */
export function CalendarPicker({
  visible,
  onClose,
  onConfirm,
  value,
  minDate,
  maxDate,
}: CalendarPickerProps) {
  const today = useTodayThere();
  const given = validDate(value);
  const lowest = validDate(minDate) && startOfDay(minDate!);
  const highest = validDate(maxDate);
  const isRefused = (date: Date) => (!!lowest && date < lowest) || (!!highest && date > highest);
  const [month, setMonth] = useState(() => monthOf(given ?? today));
  const [picked, setPicked] = useState(given && startOfDay(given));

  const opening = visible ? String(given?.getTime()) : '';
  const [opened, setOpened] = useState('');
  if (opened !== opening) {
    setOpened(opening);
    if (visible && given) {
      setMonth(monthOf(given));
      setPicked(startOfDay(given));
    } else if (visible && lowest && new Date(month.year, month.month + 1, 1) <= lowest) {
      setMonth(monthOf(lowest));
    }
  }

  const chosen = picked && isRefused(picked) ? null : picked;
  return (
    <Sheet kind="dialog" width={348} visible={visible} onClose={onClose} label="Pick a date" header={null}>
      <View style={styles.head}>
        <IconButton
          kind="plain"
          icon="chevron-left"
          iconSize={22}
          label="Previous month"
          onPress={() => setMonth(addMonths(month, -1))}
        />
        <Text variant="heading" style={styles.month} accessibilityLiveRegion="polite">
          {`${MONTHS[month.month]} ${month.year}`}
        </Text>
        <IconButton
          kind="plain"
          icon="chevron-right"
          iconSize={22}
          label="Next month"
          onPress={() => setMonth(addMonths(month, 1))}
        />
      </View>
      <View style={styles.week} aria-hidden>
        {DAY_HEADS.map((day) => (
          <Text key={day} variant="over" center style={styles.cell}>
            {day}
          </Text>
        ))}
      </View>
      {monthWeeks(month).map((week, at) => (
        <View key={at} style={styles.week}>
          {week.map((date, weekday) =>
            date ? (
              <Day
                key={weekday}
                date={date}
                selected={isSameDay(date, chosen)}
                refused={isRefused(date)}
                faint={!lowest && date < today}
                onPress={setPicked}
              />
            ) : (
              <View key={weekday} style={styles.cell} />
            ),
          )}
        </View>
      ))}
      <Button
        label={chosen ? spell(chosen) : 'Pick a date'}
        disabled={!chosen}
        onPress={() => chosen && onConfirm(chosen)}
        wide
        style={styles.confirm}
      />
    </Sheet>
  );
}

export default CalendarPicker;

function Day({
  date,
  selected,
  refused,
  faint,
  onPress,
}: {
  date: Date;
  selected: boolean;
  refused: boolean;
  /** Over already, where any day can be chosen. */
  faint: boolean;
  onPress: (date: Date) => void;
}) {
  const roles = useRoles();
  const isToday = isSameDay(date, useTodayThere());
  const color = selected
    ? roles.onPrimary
    : refused
      ? alpha(roles.text, 0.25)
      : faint
        ? roles.muted
        : roles.text;
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${date.getDate()} ${MONTHS[date.getMonth()]}${isToday ? ', today' : ''}`}
      accessibilityState={{ selected, disabled: refused }}
      aria-pressed={selected}
      disabled={refused}
      onPress={() => onPress(date)}
      style={[
        styles.cell,
        styles.day,
        selected && { backgroundColor: roles.primary },
        isToday && !selected && { borderWidth: 1.5, borderColor: roles.primary },
      ]}
    >
      <Text variant="cardBody" color={color} style={(selected || isToday) && styles.heavy}>
        {date.getDate()}
      </Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingTop: SPACING.md,
    marginBottom: 10,
    marginHorizontal: -SPACING.sm,
  },
  month: { flex: 1, textAlign: 'center', fontWeight: '900' },
  week: { flexDirection: 'row', marginBottom: 2 },
  cell: { flex: 1 },
  day: { aspectRatio: 1, borderRadius: 999, alignItems: 'center', justifyContent: 'center' },
  heavy: { fontWeight: '900' },
  confirm: { marginTop: 18 },
});
