/*
 * Shows a day as a large number, a short weekday, the month with the year, and the number of
 * events once it is known. The group's label carries the full names, because the visible ones are
 * cut to three letters.
 */
import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../theme';
import { Text } from '../../ui/Text';
import { countOf, dayNumber, monthName, weekday } from './days';

interface Props {
  /**
   * Must begin with the four-digit year, which is cut from it for the caption.
   */
  day: string;
  /** Undefined until it is known. */
  total: number | undefined;
}

/**
 * A total of 0 is still shown, in a muted color; only undefined hides it.
 */
export function DayHead({ day, total }: Props) {
  return (
    <View style={styles.head} role="group" aria-label={`${weekday(day)} ${dayNumber(day)} ${monthName(day)}`}>
      <Text variant="display" role="heading">
        {dayNumber(day)}
      </Text>
      <Text variant="row" style={styles.weekday}>
        {weekday(day).slice(0, 3)}
      </Text>
      <Text variant="caption" numberOfLines={1} style={styles.month}>
        {`${monthName(day).slice(0, 3)} ${day.slice(0, 4)}`}
      </Text>
      {total !== undefined && (
        <Text variant="label" role="status" color={total ? 'primaryInk' : 'muted'}>
          {countOf(total)}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  head: { minHeight: 40, flexDirection: 'row', alignItems: 'baseline', gap: SPACING.sm },
  weekday: { fontWeight: '800' },
  month: { flex: 1, minWidth: 0 },
});
