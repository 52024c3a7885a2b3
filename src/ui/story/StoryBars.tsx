/*
 * Draws a row of equal bars in which those before `index` are filled, the one at `index` follows
 * `progress`, and later ones stay empty.
 */
import { StyleSheet, View } from 'react-native';
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated';

interface StoryBarsProps {
  count: number;
  index: number;
  progress: SharedValue<number>;
}

/** One bar a story: what has passed is full. */
export function StoryBars({ count, index, progress }: StoryBarsProps) {
  // Slides a full-width fill in from the left, clipped by the bar: progress 0.25 gives -75%, so a
  // quarter shows. `Math.min` stops it at the right edge if progress exceeds 1.
  const moving = useAnimatedStyle(() => ({
    transform: [{ translateX: `${Math.min(0, progress.get() - 1) * 100}%` }],
  }));
  return (
    <View aria-hidden importantForAccessibility="no-hide-descendants" style={styles.row}>
      {Array.from({ length: count }, (_, at) => (
        <View key={at} style={styles.bar}>
          {at < index && <View style={styles.full} />}
          {at === index && <Animated.View style={[styles.full, moving]} />}
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 4, height: 3 },
  bar: { flex: 1, borderRadius: 2, overflow: 'hidden', backgroundColor: 'rgba(255,255,255,0.35)' },
  full: { flex: 1, borderRadius: 2, backgroundColor: '#ffffff' },
});
