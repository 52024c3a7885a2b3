/*
 * Shows the total for finished jobs and, below it, either a chart by day or a row leading to the
 * setup form. The figures arrive ready in stats and are only formatted here. The total and its
 * notes appear with or without a setup; only the chart depends on it.
 */
import { StyleSheet, View } from 'react-native';
import type { ProviderStats } from '../../data/business/analyticsManager';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { BarChart } from '../../ui/BarChart';
import { ListRow } from '../../ui/ListRow';
import { Text } from '../../ui/Text';
import { NO_PAYMENT_NOTE } from '../bookings/bookingText';

/** Agreed prices of finished jobs in rand: in total and for the last seven days. */
export function ProviderEarnings({ stats, onSetUp }: { stats: ProviderStats; onSetUp: () => void }) {
  const colors = useColors();
  const { totalEarnings, completedCount, earningsChart, isPaid, isSetUp } = stats;
  // The total has two decimals, so 1250.5 reads R1250.50. Bars are keyed by position, because two
  // entries may carry the same tick. The last entry is the marked one, so earningsChart must
  // arrive with the day to highlight at its end.
  return (
    <View style={[styles.card, { backgroundColor: colors.surface, borderColor: colors.edge }]}>
      <Text variant="over">FINISHED JOBS</Text>
      <Text variant="day">{`R${totalEarnings.toFixed(2)}`}</Text>
      {completedCount === 0 && <Text variant="caption">Finished jobs appear here</Text>}
      {!isPaid && <Text variant="caption">{NO_PAYMENT_NOTE}</Text>}
      {isSetUp ? (
        <View style={styles.chart}>
          <BarChart
            label="Rand by day"
            numbered
            bars={earningsChart.map(({ tick, value }, index) => ({
              key: String(index),
              name: tick,
              count: value,
              isMarked: index === earningsChart.length - 1,
            }))}
          />
        </View>
      ) : (
        <ListRow icon="plus-circle" title="Set up your provider profile" onPress={onSetUp} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: RADIUS.glass, padding: SPACING.md, gap: SPACING.xs },
  chart: { marginTop: ROW_GAP },
});
