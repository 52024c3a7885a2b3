/*
 * Shows its children at full opacity, and on each change of `trigger` to a non-zero value drops to
 * 0.25 and animates back to 1.
 */
import { type ReactNode, useEffect } from 'react';
import { StyleSheet } from 'react-native';
import Animated, {
  ReduceMotion,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated';

/** Fades its content in again after each tab change. */
export function FadeOnChange({ trigger, children }: { trigger: number; children: ReactNode }) {
  const opacity = useSharedValue(1);
  useEffect(() => {
    if (!trigger) return;
    opacity.set(0.25);
    // `ReduceMotion.Never` runs the fade even if the system asks for reduced motion.
    opacity.set(withTiming(1, { duration: 180, reduceMotion: ReduceMotion.Never }));
  }, [trigger]);
  const style = useAnimatedStyle(() => ({ opacity: opacity.get() }));
  return <Animated.View style={[styles.fill, style]}>{children}</Animated.View>;
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
