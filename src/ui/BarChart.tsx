/*
 * Draws one column per bar: an optional count, a track of fixed height with the bar standing in
 * it, and a name. Heights are relative to the largest count in the same chart, so two charts can't
 * be compared by eye. One growth style is shared by all bars.
 */
import { StyleSheet, View } from 'react-native';
import { shortCount } from '../core/text/shortCount';
import { alpha, RADIUS, SPACING, useColors } from '../theme';
import { MotionView } from './motion/MotionView';
import { useGrowStyle } from './motion/useGrowStyle';
import { Text } from './Text';

const TRACK_HEIGHT = 80;
const MIN_BAR_HEIGHT = 4;

export interface ChartBar {
  /**
   * Used as React key, so it must be unique within the chart.
   */
  key: string;
  /** Label below the bar. */
  name: string;
  /** Full name for screen readers. */
  spoken?: string;
  count: number;
  /** Highlights the bar, for example today's. */
  isMarked?: boolean;
}

interface BarChartProps {
  /** The counted items, for screen readers. */
  label: string;
  bars: readonly ChartBar[];
  /** Shows each count above its bar, and a minimal bar for a count of 0. */
  numbered?: boolean;
}

/** A bar chart of counts, scaled to the largest. */
export function BarChart({ label, bars, numbered = false }: BarChartProps) {
  const colors = useColors();
  const growth = useGrowStyle('up');
  // The minimum of 1 prevents a division by zero if all counts are 0, and gives an empty chart a
  // valid maximum. With counts 2 and 8, the bars are 20 and 80 high; 1 beside 100 would be 0.8 and
  // is raised to `MIN_BAR_HEIGHT`.
  const maxCount = Math.max(1, ...bars.map(({ count }) => count));
  // To screen readers the chart is a single image, so this text has to carry the values. It uses
  // the full counts, not the output of `shortCount`.
  const spoken = bars.map(({ name, spoken, count }) => `${spoken ?? name} ${count}`).join(', ');
  return (
    <View role="img" aria-label={`${label}: ${spoken}`} style={styles.bars}>
      {bars.map(({ key, name, count, isMarked }) => (
        <View key={key} style={styles.column}>
          {numbered && (
            <Text variant="small" color={isMarked ? 'text' : 'muted'} center numberOfLines={1}>
              {shortCount(count)}
            </Text>
          )}
          <View style={[styles.track, { backgroundColor: colors.fill }]}>
            {(numbered || count > 0) && (
              <MotionView
                style={[
                  styles.bar,
                  {
                    height: Math.max(MIN_BAR_HEIGHT, (count / maxCount) * TRACK_HEIGHT),
                    backgroundColor: isMarked ? colors.primary : alpha(colors.primary, 0.55),
                  },
                  growth,
                ]}
              />
            )}
          </View>
          <Text variant="small" color={isMarked ? 'text' : 'muted'} center>
            {name}
          </Text>
        </View>
      ))}
    </View>
  );
}

/**
 * `flex-end` stands the bars on the bottom of the track, and the hidden overflow clips them to its
 * rounded corners.
 */
const styles = StyleSheet.create({
  bars: { flexDirection: 'row', gap: 10 },
  column: { flex: 1, gap: SPACING.xs },
  track: { height: TRACK_HEIGHT, borderRadius: RADIUS.badge, overflow: 'hidden', justifyContent: 'flex-end' },
  bar: { borderRadius: RADIUS.badge },
});
