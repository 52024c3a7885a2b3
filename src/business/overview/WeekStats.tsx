/*
 * Draws one bar for each day in hub.week, with impressions and clicks added: 40 and 3 give a bar
 * of 43. The last entry is the marked one, so the days must arrive oldest first for the mark to
 * fall on the latest. Names are cut to two letters for the eye but stay whole in the spoken text.
 */
import { StyleSheet, View } from 'react-native';
import { weekdayName } from '../../core/time/dates';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { BarChart } from '../../ui/BarChart';
import { InlineError } from '../../ui/InlineError';
import { Text } from '../../ui/Text';
import type { BusinessHub } from '../hub/businessHub';

/** Impressions and clicks of all missions on each of the last seven days. */
export function WeekStats({ hub }: { hub: BusinessHub }) {
  const colors = useColors();
  // Only a missing week counts as a failure; an empty array goes on to the chart without bars.
  if (!hub.week) return <InlineError title="7-Day Activity unavailable" onRetry={hub.reload} />;
  return (
    <View
      style={[
        styles.card,
        { backgroundColor: colors.surface, borderColor: colors.edge, borderTopColor: colors.edgeTop },
      ]}
    >
      <Text variant="heading">7-Day Activity</Text>
      <BarChart
        label="Events (impressions + clicks)"
        numbered
        bars={hub.week.map(({ day, impressions, clicks }, index) => ({
          key: day,
          name: weekdayName(day).slice(0, 2),
          spoken: weekdayName(day),
          count: impressions + clicks,
          isMarked: index === (hub.week?.length ?? 0) - 1,
        }))}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: RADIUS.glass, padding: SPACING.md, gap: ROW_GAP },
});
