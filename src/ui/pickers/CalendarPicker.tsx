/*
 * Shows one month as a grid of days in a dialog and hands the chosen day to the caller on
 * confirmation. The displayed month and the picked day are separate states, so paging doesn't
 * change the selection. Both are adjusted during render when the picker opens or its value
 * changes. The limits are applied twice: to the day cells, and to the picked day before it can be
 * confirmed.
 */
import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { useToday } from '../../core/hooks/useMinute';
import { MONTHS, shortDate } from '../../core/time/dates';
import { fromDeviceDate, toDeviceDate } from '../../core/time/time';
import { alpha, SPACING, useColors } from '../../theme';
import { Button } from '../Button';
import { IconButton } from '../IconButton';
import { Sheet } from '../overlay/Sheet';
import { Text } from '../Text';
import {
  addMonths,
  isSameDay,
  monthOf,
  monthWeeks,
  startOfDay,
  validDateOrNull,
  WEEKDAY_LABELS,
} from './month';

export type CalendarPickerProps = {
  visible: boolean;
  onClose: () => void;
  /** Called with the selected day at local midnight. The caller closes the picker. */
  onConfirm: (date: Date) => void;
  /**
   * Preselects a day and its month. An invalid date counts as missing.
   */
  value?: Date | null;
  /** The first selectable day. */
  minDate?: Date | null;
  /** The last selectable day. */
  maxDate?: Date | null;
};

const longDate = (date: Date) => shortDate(fromDeviceDate(date), { weekday: true, year: true });

/** Returns today's date in the events' time zone, which may differ from the device's. */
const useTodayAtVenue = () => toDeviceDate(useToday())!;

/** A calendar dialog for selecting a day. Keeps its month and selection while closed. */
export function CalendarPicker({
  visible,
  onClose,
  onConfirm,
  value,
  minDate,
  maxDate,
}: CalendarPickerProps) {
  const today = useTodayAtVenue();
  const validValue = validDateOrNull(value);
  // Cut to midnight because the cells are midnights too: with a minimum of 10 February 18:00, the
  // cell of 10 February would otherwise be too early.
  const lowest = validDateOrNull(minDate) && startOfDay(minDate!);
  // The time can stay here: with a maximum of 10 February 18:00, midnight of the 10th passes and
  // midnight of the 11th doesn't.
  const highest = validDateOrNull(maxDate);
  const isDisabled = (date: Date) => (!!lowest && date < lowest) || (!!highest && date > highest);
  const [month, setMonth] = useState(() => monthOf(validValue ?? today));
  const [pickedDay, setPickedDay] = useState(validValue && startOfDay(validValue));

  // Uses the timestamp rather than the object, so a parent that passes a new but equal `Date` on
  // each render doesn't throw the user back to the value's month.
  const valueKey = visible ? String(validValue?.getTime()) : '';
  const [openedValue, setOpenedValue] = useState('');
  // Setting state during render makes React render again before it shows the old month. The key
  // has to be stored too, or this condition would stay true and the renders would never end.
  if (openedValue !== valueKey) {
    setOpenedValue(valueKey);
    if (visible && validValue) {
      setMonth(monthOf(validValue));
      setPickedDay(startOfDay(validValue));
    } else if (visible && lowest && new Date(month.year, month.month + 1, 1) <= lowest) {
      // The kept month ends before the first selectable day. With January kept and a minimum of 10
      // February, 1 February is not after the minimum, so the picker moves to February; a kept
      // February stays, as 1 March is later.
      setMonth(monthOf(lowest));
    }
  }

  // The limits can change after a day was picked, and `value` itself may lie outside them. Such a
  // day is neither highlighted nor confirmable, but it stays in the state and counts again if the
  // limits allow it.
  const selectedDay = pickedDay && isDisabled(pickedDay) ? null : pickedDay;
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
        {WEEKDAY_LABELS.map((day) => (
          <Text key={day} variant="over" center style={styles.cell}>
            {day}
          </Text>
        ))}
      </View>
      {monthWeeks(month).map((week, index) => (
        <View key={index} style={styles.week}>
          {week.map((date, weekday) =>
            date ? (
              <DayCell
                key={weekday}
                date={date}
                selected={isSameDay(date, selectedDay)}
                disabled={isDisabled(date)}
                faint={!lowest && date < today}
                onPress={setPickedDay}
              />
            ) : (
              <View key={weekday} style={styles.cell} />
            ),
          )}
        </View>
      ))}
      <Button
        label={selectedDay ? longDate(selectedDay) : 'Pick a date'}
        disabled={!selectedDay}
        onPress={() => selectedDay && onConfirm(selectedDay)}
        wide
        style={styles.confirm}
      />
    </Sheet>
  );
}

export default CalendarPicker;

/**
 * Renders one day of the grid and passes its own `date` back when pressed. Today gets an outline,
 * which gives way to the filled background once the day is selected.
 */
function DayCell({
  date,
  selected,
  disabled,
  faint,
  onPress,
}: {
  date: Date;
  selected: boolean;
  disabled: boolean;
  /** Dims past days if they are selectable. */
  faint: boolean;
  onPress: (date: Date) => void;
}) {
  const colors = useColors();
  const isToday = isSameDay(date, useTodayAtVenue());
  // The order matters: selected wins over disabled, and disabled over faint, so a past day that
  // can't be chosen gets the weaker disabled colour.
  const color = selected
    ? colors.onPrimary
    : disabled
      ? alpha(colors.text, 0.25)
      : faint
        ? colors.muted
        : colors.text;
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${date.getDate()} ${MONTHS[date.getMonth()]}${isToday ? ', today' : ''}`}
      accessibilityState={{ selected, disabled }}
      aria-pressed={selected}
      disabled={disabled}
      onPress={() => onPress(date)}
      style={[
        styles.cell,
        styles.day,
        selected && { backgroundColor: colors.primary },
        isToday && !selected && { borderWidth: 1.5, borderColor: colors.primary },
      ]}
    >
      <Text variant="cardBody" color={color} style={(selected || isToday) && styles.heavy}>
        {date.getDate()}
      </Text>
    </Pressable>
  );
}

/**
 * `cell` is shared by weekday labels, days and blanks. Its equal flex splits each row into seven
 * columns, which keeps the days below their labels.
 */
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
