import { StyleSheet, View } from 'react-native';
import { shortDate } from '../../core/time/dates';
import type { PosterInsights } from '../../data/events/posterInsights';
import { alpha, useColors } from '../../theme';

const MIN_BAR_HEIGHT = 4;
const MAX_BAR_GROWTH = 42;

interface TrendBarsProps {
  label: string;
  series: PosterInsights['likesOverTime'];
  color: string;
}

/** One bar per day; today's is fully opaque. */
export function TrendBars({ label, series, color }: TrendBarsProps) {
  const colors = useColors();
  const maxCount = Math.max(1, ...series.map(({ count }) => count));
  const spoken = series.filter(({ count }) => count).map(({ date, count }) => `${shortDate(date)} ${count}`);
  return (
    <View role="img" aria-label={`${label}: ${spoken.join(', ') || 'none'}`} style={styles.bars}>
      {series.map(({ date, count }, index) => (
        <View
          key={date}
          style={[
            styles.bar,
            {
              height: MIN_BAR_HEIGHT + Math.round((MAX_BAR_GROWTH * count) / maxCount),
              backgroundColor: count
                ? alpha(color, index === series.length - 1 ? 1 : 0.75)
                : colors.fillStrong,
            },
          ]}
        />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  bars: { height: MIN_BAR_HEIGHT + MAX_BAR_GROWTH, flexDirection: 'row', alignItems: 'flex-end', gap: 5 },
  bar: { flex: 1, borderRadius: 4 },
});
