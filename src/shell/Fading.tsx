/*
 * Dims its children to 0.25 and brings them back over 180 ms when `turn` changes, using a shared
 * value.
 */
import { type ReactNode, useEffect } from 'react';
import { StyleSheet } from 'react-native';
import Animated, {
  ReduceMotion,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated';

/** Fades its content in again with every turn. */
export function Fading({ turn, children }: { turn: number; children: ReactNode }) {
  const seen = useSharedValue(1);
  useEffect(() => {
    // A `turn` of 0 leaves the first content at full opacity, without a fade.
    if (!turn) return;
    seen.set(0.25);
    seen.set(withTiming(1, { duration: 180, reduceMotion: ReduceMotion.Never }));
  }, [turn]);
  const style = useAnimatedStyle(() => ({ opacity: seen.get() }));
  return <Animated.View style={[styles.fill, style]}>{children}</Animated.View>;
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
