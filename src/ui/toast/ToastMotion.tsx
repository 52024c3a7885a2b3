/*
 * Fades a toast in and out on the UI thread while it drops from above its resting place and later
 * returns there. An effect starts the animations on mount and again when `leaving` flips, and the
 * animated style follows the two shared values. With reduced motion the toast stays at offset 0
 * and just fades.
 */
import { type ReactNode, useEffect } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import Animated, {
  ReduceMotion,
  useAnimatedStyle,
  useSharedValue,
  withSpring,
  withTiming,
} from 'react-native-reanimated';
import { DURATION, spring } from '../../theme';
import { useReducedMotion } from '../useReducedMotion';

export type ToastMotionProps = {
  leaving: boolean;
  style: StyleProp<ViewStyle>;
  children: ReactNode;
};

export const TOAST_HIDDEN_OFFSET = -80;
export const TOAST_EXIT_MS = 250;
const DROP_SPRING = spring({ tension: 80, friction: 10 });
/**
 * Reanimated skips animations by default when the system asks for reduced motion, so the fade has
 * to opt out of that.
 */
const NEVER_REDUCED = { reduceMotion: ReduceMotion.Never };

export function ToastMotion({ leaving, style, children }: ToastMotionProps) {
  const reducedMotion = useReducedMotion();
  const opacity = useSharedValue(0);
  const y = useSharedValue(reducedMotion ? 0 : TOAST_HIDDEN_OFFSET);

  useEffect(() => {
    opacity.set(
      withTiming(leaving ? 0 : 1, { duration: leaving ? TOAST_EXIT_MS : DURATION.base, ...NEVER_REDUCED }),
    );
    if (!reducedMotion)
      y.set(
        leaving ? withTiming(TOAST_HIDDEN_OFFSET, { duration: TOAST_EXIT_MS }) : withSpring(0, DROP_SPRING),
      );
  }, [leaving]);

  const animatedStyle = useAnimatedStyle(() => ({
    opacity: opacity.get(),
    transform: [{ translateY: y.get() }],
  }));
  return (
    <Animated.View pointerEvents="box-none" style={[style, animatedStyle]}>
      {children}
    </Animated.View>
  );
}
