import { StyleSheet, View } from 'react-native';
import { RADIUS, ROW_GAP, useRoles } from '../../theme';
import { Text } from '../../ui/Text';
import { countOf, dayNumber, monthName, weekday } from './days';

interface Props {
  day: string;
  /** Undefined until it is known. */
  total: number | undefined;
}

export function DayHead({ day, total }: Props) {
  const roles = useRoles();
  return (
    <View style={styles.head} role="group" aria-label={`${weekday(day)} ${dayNumber(day)} ${monthName(day)}`}>
      <Text variant="day">{dayNumber(day)}</Text>
      <View style={styles.words}>
        <Text variant="row">{weekday(day).slice(0, 3)}</Text>
        <Text variant="caption">{`${monthName(day).slice(0, 3)} ${day.slice(0, 4)}`}</Text>
      </View>
      {total !== undefined && (
        <View style={[styles.count, { backgroundColor: total ? roles.tint : roles.fill }]}>
          <Text variant="label" role="status" color={total ? 'primaryInk' : 'muted'}>
            {countOf(total)}
          </Text>
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP, minHeight: 48 },
  words: { flex: 1, minWidth: 0 },
  count: {
    minHeight: 32,
    justifyContent: 'center',
    paddingHorizontal: 12,
    borderRadius: RADIUS.pill,
  },
});
