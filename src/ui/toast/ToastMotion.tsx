import { type ReactNode, useEffect } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { Gesture, GestureDetector } from 'react-native-gesture-handler';
import Animated, {
  ReduceMotion,
  useAnimatedStyle,
  useSharedValue,
  withSpring,
  withTiming,
} from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { DURATION, MOTION, spring } from '../../theme';
import { useReducedMotion } from '../useReducedMotion';

export type ToastMotionProps = {
  leaving: boolean;
  /** Pushed up or to a side by a finger. */
  onSwipe: () => void;
  style: StyleProp<ViewStyle>;
  children: ReactNode;
};

export const AWAY = -80;
export const LEAVE_MS = 250;
const DROP = spring({ tension: 80, friction: 10 });
const BACK = spring(MOTION.spring);
const always = { reduceMotion: ReduceMotion.Never };

/** Drops a toast in, follows a finger, and lets it go. */
export function ToastMotion({ leaving, onSwipe, style, children }: ToastMotionProps) {
  const still = useReducedMotion();
  const seen = useSharedValue(0);
  const x = useSharedValue(0);
  const y = useSharedValue(still ? 0 : AWAY);

  useEffect(() => {
    seen.set(withTiming(leaving ? 0 : 1, { duration: leaving ? LEAVE_MS : DURATION.base, ...always }));
    if (!still) y.set(leaving ? withTiming(AWAY, { duration: LEAVE_MS }) : withSpring(0, DROP));
  }, [leaving]);

  const swipe = Gesture.Pan()
    .activeOffsetY([-5, 5])
    .activeOffsetX([-8, 8])
    .onUpdate((event) => {
      if (event.translationY < 0) y.set(event.translationY);
      else x.set(event.translationX);
    })
    .onEnd((event) => {
      if (event.translationY < -30 || Math.abs(event.translationX) > 80) scheduleOnRN(onSwipe);
      else {
        x.set(withSpring(0, BACK));
        y.set(withSpring(0, BACK));
      }
    });

  const moved = useAnimatedStyle(() => ({
    opacity: seen.get(),
    transform: [{ translateX: x.get() }, { translateY: y.get() }],
  }));
  return (
    <GestureDetector gesture={swipe}>
      <Animated.View style={[style, moved]}>{children}</Animated.View>
    </GestureDetector>
  );
}
