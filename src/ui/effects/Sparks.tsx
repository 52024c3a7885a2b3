/*
 * Throws a burst of glyphs from the centre of the parent outwards. The sparks are created once on
 * mount, and a single shared progress value moves them all for 720 ms, so they start and end
 * together. They differ only in the data from `createSparks`.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated, {
  Easing,
  interpolate,
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated';
import { createSparks, type Spark } from './createSparks';
import { Glyph } from './Glyph';

export default function Sparks({
  count,
  size,
  colors,
}: {
  count: number;
  size: number;
  colors: readonly string[];
}) {
  // Later changes of `count`, `size` or `colors` have no effect on a mounted burst; remount it to
  // use them.
  const [sparks] = useState(() => createSparks(count, size, colors));
  const progress = useSharedValue(0);
  useEffect(() => {
    progress.set(withTiming(1, { duration: 720, easing: Easing.out(Easing.cubic) }));
  }, []);
  return (
    <View style={styles.layer} aria-hidden>
      {sparks.map((spark, index) => (
        <FlyingSpark key={index} spark={spark} progress={progress} />
      ))}
    </View>
  );
}

function FlyingSpark({ spark, progress }: { spark: Spark; progress: SharedValue<number> }) {
  // The offsets grow with the progress: a spark with `x` 40 is 20 from the centre at 0.5 and
  // reaches 40 at the end. It has faded out by then, so no cleanup is needed to hide it.
  const flight = useAnimatedStyle(() => {
    const p = progress.get();
    return {
      opacity: interpolate(p, [0, 0.12, 0.7, 1], [0, 1, 1, 0]),
      transform: [
        { translateX: spark.x * p },
        { translateY: spark.y * p },
        { rotate: `${spark.spin * p}deg` },
        { scale: interpolate(p, [0, 0.3, 1], [0.2, 1.15, 0.55]) },
      ],
    };
  });
  return (
    <Animated.View style={[styles.spark, flight]}>
      <Glyph text={spark.glyph} color={spark.color} size={spark.fontSize} glow={6} />
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  layer: {
    position: 'absolute',
    top: 0,
    right: 0,
    bottom: 0,
    left: 0,
    zIndex: 50,
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'none',
  },
  spark: { position: 'absolute' },
});
