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

export const AWAY = -80;
export const LEAVE_MS = 250;
const DROP = spring({ tension: 80, friction: 10 });
const always = { reduceMotion: ReduceMotion.Never };

/** Drops a toast in, and lets it go. */
export function ToastMotion({ leaving, style, children }: ToastMotionProps) {
  const still = useReducedMotion();
  const seen = useSharedValue(0);
  const y = useSharedValue(still ? 0 : AWAY);

  useEffect(() => {
    seen.set(withTiming(leaving ? 0 : 1, { duration: leaving ? LEAVE_MS : DURATION.base, ...always }));
    if (!still) y.set(leaving ? withTiming(AWAY, { duration: LEAVE_MS }) : withSpring(0, DROP));
  }, [leaving]);

  const moved = useAnimatedStyle(() => ({
    opacity: seen.get(),
    transform: [{ translateY: y.get() }],
  }));
  return (
    <Animated.View pointerEvents="box-none" style={[style, moved]}>
      {children}
    </Animated.View>
  );
}
