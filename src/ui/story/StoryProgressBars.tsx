import { StyleSheet, View } from 'react-native';
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated';
import { alpha } from '../../theme';

interface StoryProgressBarsProps {
  count: number;
  index: number;
  progress: SharedValue<number>;
  /** Colour of the bars instead of white. Completed bars are then paler. */
  color?: string;
}

/** Progress bars, one per story. Completed ones are full. */
export function StoryProgressBars({ count, index, progress, color }: StoryProgressBarsProps) {
  const moving = useAnimatedStyle(() => ({
    transform: [{ translateX: `${Math.min(0, progress.get() - 1) * 100}%` }],
  }));
  const track = { backgroundColor: alpha(color ?? '#ffffff', color ? 0.15 : 0.35) };
  return (
    <View aria-hidden importantForAccessibility="no-hide-descendants" style={styles.row}>
      {Array.from({ length: count }, (_, barIndex) => (
        <View key={barIndex} style={[styles.bar, track]}>
          {barIndex < index && (
            <View style={[styles.full, { backgroundColor: color ? alpha(color, 0.4) : '#ffffff' }]} />
          )}
          {barIndex === index && (
            <Animated.View style={[styles.full, { backgroundColor: color ?? '#ffffff' }, moving]} />
          )}
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 4, height: 3 },
  bar: { flex: 1, borderRadius: 2, overflow: 'hidden' },
  full: { flex: 1, borderRadius: 2 },
});
