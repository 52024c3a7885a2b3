import { StyleSheet, View } from 'react-native';
import { fromDeviceDate } from '../../core/time/time';
import { type CalendarMonth, monthWeeks, WEEKDAY_LABELS } from '../../ui/pickers/month';
import { Text } from '../../ui/Text';
import { DayCell } from './DayCell';
import { firstDayOfMonth, isDayInMonth, monthNameOf } from './lineupDays';
import { useCalendarArrowKeys } from './useCalendarArrowKeys';

interface Props {
  month: CalendarMonth;
  selected: string;
  today: string;
  daysWithEvents: ReadonlySet<string>;
  onSelect: (day: string) => void;
}

/** Grid of a month, starting on Sunday. Arrow keys move the selection, also into other months. */
export function MonthGrid({ month, selected, today, daysWithEvents, onSelect }: Props) {
  const id = useCalendarArrowKeys(selected, onSelect);
  const first = firstDayOfMonth(month);
  const tabStopDay = [selected, today].find((day) => isDayInMonth(day, month)) ?? first;
  return (
    <View id={id} role="group" aria-label={`${monthNameOf(first)} ${month.year}`}>
      <View style={styles.week} aria-hidden>
        {WEEKDAY_LABELS.map((weekday) => (
          <Text key={weekday} variant="over" center style={styles.cell}>
            {weekday[0]}
          </Text>
        ))}
      </View>
      {monthWeeks(month).map((week, index) => (
        <View key={index} style={styles.week}>
          {week.map((date, weekday) => {
            const day = date && fromDeviceDate(date);
            return day ? (
              <DayCell
                key={weekday}
                day={day}
                isSelected={day === selected}
                isToday={day === today}
                hasEvents={daysWithEvents.has(day)}
                isTabStop={day === tabStopDay}
                onSelect={onSelect}
              />
            ) : (
              <View key={weekday} style={styles.cell} />
            );
          })}
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  week: { flexDirection: 'row' },
  cell: { flex: 1 },
});
