/*
 * Shows how the responses to an event divide into going, maybe and not going, as a legend, a bar
 * and a total. A single list of parts feeds the legend, the bar and the spoken label, so their
 * order and numbers agree.
 */
import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import type { EventCounts } from '../../data/events/eventCounts';
import { SIGNAL_COLORS, SPACING, useColors } from '../../theme';
import { Text } from '../../ui/Text';

/**
 * Just the three counts used here, so a caller can spread its complete counts into the component.
 */
type RsvpCounts = Pick<EventCounts, 'going' | 'maybe' | 'not_going'>;

/** RSVPs by status; renders nothing without any. */
export function RsvpBreakdown({ going, maybe, not_going }: RsvpCounts) {
  const colors = useColors();
  const total = going + maybe + not_going;
  // Also keeps an empty bar from being drawn, as all its parts would be filtered out.
  if (!total) return null;
  const parts = [
    { label: 'Going', count: going, color: colors.primary },
    { label: 'Maybe', count: maybe, color: SIGNAL_COLORS.warning },
    { label: 'Not Going', count: not_going, color: SIGNAL_COLORS.danger },
  ];
  // Reads like "Going 30, Maybe 8, Not Going 2", since the coloured bar says nothing to a screen
  // reader.
  const spoken = parts.map(({ label, count }) => `${label} ${count}`).join(', ');
  return (
    <View role="img" aria-label={`${total} total responses: ${spoken}`} style={styles.plot}>
      <View style={styles.legend}>
        {parts.map(({ label, count, color }) => (
          <View key={label} style={styles.word}>
            <View style={[styles.dot, { backgroundColor: color }]} />
            <Text variant="caption">{label}</Text>
            <Text variant="label">{groupThousands(count)}</Text>
          </View>
        ))}
      </View>
      <View style={styles.bar}>
        {parts
          .filter(({ count }) => count > 0)
          .map(({ label, count, color }) => (
            <View key={label} style={[styles.part, { flexGrow: count, backgroundColor: color }]} />
          ))}
      </View>
      <Text variant="caption" style={styles.total}>{`${groupThousands(total)} total responses`}</Text>
    </View>
  );
}

/**
 * With a basis of 0, parts grow by their counts: 30, 8 and 2 take about 75%, 20% and 5%. The
 * minimum width keeps a small part visible, and is why counts of 0 are left out of the bar.
 */
const styles = StyleSheet.create({
  plot: { gap: SPACING.sm },
  legend: { flexDirection: 'row', flexWrap: 'wrap', columnGap: SPACING.md, rowGap: SPACING.xs },
  word: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  bar: { height: 6, flexDirection: 'row', gap: 3 },
  part: { minWidth: 6, flexBasis: 0, borderRadius: 3 },
  total: { textAlign: 'right' },
});
