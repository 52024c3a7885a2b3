/*
 * Draws placeholder shapes for content that is still loading, either a single bar or a list of
 * rows built from such bars.
 */
import { type DimensionValue, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { ROW_GAP } from '../theme';
import { Block } from './motion/Block';

export type SkeletonProps = {
  width?: DimensionValue;
  height?: number;
  radius?: number;
  style?: StyleProp<ViewStyle>;
};

/**
 * Without a radius the ends are fully round up to a limit of 8: a height of 14 gives 7, a height
 * of 40 gives 8.
 */
export function Skeleton({ width = '100%', height = 14, radius, style }: SkeletonProps) {
  return <Block style={[{ width, height, borderRadius: radius ?? Math.min(8, height / 2) }, style]} />;
}

/**
 * An `avatar` of 0 leaves out the circle, and the lines take the full width. Index keys suffice
 * because the rows are identical and hold no data.
 */
export function SkeletonRows({ count = 3, avatar = 36 }: { count?: number; avatar?: number }) {
  return (
    <View style={styles.rows}>
      {Array.from({ length: count }, (_, index) => (
        <View key={index} style={styles.row}>
          {avatar > 0 && <Skeleton width={avatar} height={avatar} radius={avatar / 2} />}
          <View style={styles.lines}>
            <Skeleton width="45%" height={14} />
            <Skeleton width="70%" height={10} />
          </View>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  rows: { gap: 16 },
  row: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  lines: { flex: 1, gap: 8 },
});
