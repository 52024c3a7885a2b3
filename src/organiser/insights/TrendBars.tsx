import { StyleSheet, View } from 'react-native';
import { shortDate } from '../../core/time/dates';
import type { PosterInsights } from '../../data/events/posterInsights';
import { alpha, useRoles } from '../../theme';

const LEAST = 4;
const GROWS = 42;

interface TrendBarsProps {
  label: string;
  series: PosterInsights['likesOverTime'];
  color: string;
}

/** One slim bar a day, today's at full strength. */
export function TrendBars({ label, series, color }: TrendBarsProps) {
  const roles = useRoles();
  const most = Math.max(1, ...series.map(({ count }) => count));
  const spoken = series.filter(({ count }) => count).map(({ date, count }) => `${shortDate(date)} ${count}`);
  return (
    <View role="img" aria-label={`${label}: ${spoken.join(', ') || 'none'}`} style={styles.bars}>
      {series.map(({ date, count }, at) => (
        <View
          key={date}
          style={[
            styles.bar,
            {
              height: LEAST + Math.round((GROWS * count) / most),
              backgroundColor: count ? alpha(color, at === series.length - 1 ? 1 : 0.75) : roles.fillStrong,
            },
          ]}
        />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  bars: { height: LEAST + GROWS, flexDirection: 'row', alignItems: 'flex-end', gap: 5 },
  bar: { flex: 1, borderRadius: 4 },
});
