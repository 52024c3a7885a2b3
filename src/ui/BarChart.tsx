import { StyleSheet, View } from 'react-native';
import { shortCount } from '../core/text/shortCount';
import { alpha, RADIUS, SPACING, useRoles } from '../theme';
import { MotionView } from './motion/MotionView';
import { useGrowth } from './motion/useGrowth';
import { Text } from './Text';

const TRACK = 80;
const LEAST = 4;

export interface Bar {
  key: string;
  /** Stands below the bar. */
  name: string;
  /** The name in full, for screen readers. */
  spoken?: string;
  count: number;
  /** Drawn at full strength: the bar of today. */
  isMarked?: boolean;
}

interface BarChartProps {
  /** What is counted. */
  label: string;
  bars: readonly Bar[];
  /** Writes each count above its bar; a day without any keeps a stub. */
  numbered?: boolean;
}

/** Counts side by side, the largest at full height. */
export function BarChart({ label, bars, numbered = false }: BarChartProps) {
  const roles = useRoles();
  const growth = useGrowth('up');
  const most = Math.max(1, ...bars.map(({ count }) => count));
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
          <View style={[styles.track, { backgroundColor: roles.fill }]}>
            {(numbered || count > 0) && (
              <MotionView
                style={[
                  styles.bar,
                  {
                    height: Math.max(LEAST, (count / most) * TRACK),
                    backgroundColor: isMarked ? roles.primary : alpha(roles.primary, 0.55),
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

const styles = StyleSheet.create({
  bars: { flexDirection: 'row', gap: 10 },
  column: { flex: 1, gap: SPACING.xs },
  track: { height: TRACK, borderRadius: RADIUS.badge, overflow: 'hidden', justifyContent: 'flex-end' },
  bar: { borderRadius: RADIUS.badge },
});
