/*
 * Heads a day's events with its date and, when known, their number. Weekday and month are
 * shortened to three letters on screen, while the group's label has them in full.
 */
import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../theme';
import { Text } from '../../ui/Text';
import { dayOfMonth, eventCountText, monthNameOf, weekdayNameOf } from './lineupDays';

interface Props {
  /**
   * The first four characters are shown as the year, so the text has to start with it.
   */
  day: string;
  /** Undefined while loading. */
  total: number | undefined;
}

/**
 * The total is compared with undefined because 0 is a valid count: it is shown too, but muted.
 */
export function DayHeader({ day, total }: Props) {
  return (
    <View
      style={styles.head}
      role="group"
      aria-label={`${weekdayNameOf(day)} ${dayOfMonth(day)} ${monthNameOf(day)}`}
    >
      <Text variant="display" role="heading">
        {dayOfMonth(day)}
      </Text>
      <Text variant="row" style={styles.weekday}>
        {weekdayNameOf(day).slice(0, 3)}
      </Text>
      <Text variant="caption" numberOfLines={1} style={styles.month}>
        {`${monthNameOf(day).slice(0, 3)} ${day.slice(0, 4)}`}
      </Text>
      {total !== undefined && (
        <Text variant="label" role="status" color={total ? 'primaryInk' : 'muted'}>
          {eventCountText(total)}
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
