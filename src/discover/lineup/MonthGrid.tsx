import { StyleSheet, View } from 'react-native';
import { calendarDay } from '../../core/time/time';
import { DAY_HEADS, type Month, monthWeeks } from '../../ui/pickers/month';
import { Text } from '../../ui/Text';
import { DayCell } from './DayCell';
import { firstDay, isInMonth, monthName } from './days';
import { useDayKeys } from './useDayKeys';

interface Props {
  month: Month;
  selected: string;
  today: string;
  /** The days that have events. */
  dots: ReadonlySet<string>;
  onSelect: (day: string) => void;
}

/** A month's days, Sunday first; arrow keys move through them and on into the next month. */
export function MonthGrid({ month, selected, today, dots, onSelect }: Props) {
  const id = useDayKeys(selected, onSelect);
  const first = firstDay(month);
  const stop = [selected, today].find((day) => isInMonth(day, month)) ?? first;
  return (
    <View id={id} role="group" aria-label={`${monthName(first)} ${month.year}`}>
      <View style={styles.week} aria-hidden>
        {DAY_HEADS.map((head) => (
          <Text key={head} variant="over" center style={styles.cell}>
            {head[0]}
          </Text>
        ))}
      </View>
      {monthWeeks(month).map((week, at) => (
        <View key={at} style={styles.week}>
          {week.map((date, weekday) => {
            const day = date && calendarDay(date);
            return day ? (
              <DayCell
                key={weekday}
                day={day}
                isSelected={day === selected}
                isToday={day === today}
                hasEvents={dots.has(day)}
                isStop={day === stop}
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
