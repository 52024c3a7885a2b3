import { type DimensionValue, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import Animated, { type CSSAnimationKeyframes } from 'react-native-reanimated';
import { alpha, ROW_GAP, useRoles } from '../theme';
import { useReducedMotion } from './useReducedMotion';

const PULSE: CSSAnimationKeyframes = { from: { opacity: 0.3 }, to: { opacity: 0.7 } };

export type SkeletonProps = {
  width?: DimensionValue;
  height?: number;
  radius?: number;
  style?: StyleProp<ViewStyle>;
};

/** The shape of something that is on its way. */
export function Skeleton({
  width = '100%',
  height = 14,
  radius = Math.min(8, height / 2),
  style,
}: SkeletonProps) {
  const roles = useRoles();
  const still = useReducedMotion();
  return (
    <Animated.View
      style={[
        { width, height, borderRadius: radius, backgroundColor: alpha(roles.primary, 0.15) },
        still
          ? { opacity: 0.7 }
          : {
              animationName: PULSE,
              animationDuration: 1000,
              animationDirection: 'alternate',
              animationIterationCount: 'infinite',
              animationTimingFunction: 'ease-in-out',
            },
        style,
      ]}
    />
  );
}

/** Rows of people or things on their way. */
export function SkeletonRows({ count = 3, avatar = 36 }: { count?: number; avatar?: number }) {
  return (
    <View style={styles.rows}>
      {Array.from({ length: count }, (_, at) => (
        <View key={at} style={styles.row}>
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
