import { type ReactNode, useEffect, useState } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import Animated, {
  Easing,
  ReduceMotion,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withSpring,
  withTiming,
} from 'react-native-reanimated';
import { DURATION, spring } from '../../theme';
import { useReducedMotion } from '../useReducedMotion';

export type FadeInViewProps = {
  children?: ReactNode;
  delay?: number;
  duration?: number;
  /** Direction of the movement. */
  direction?: 'up' | 'down' | 'left' | 'right' | (string & {});
  style?: StyleProp<ViewStyle>;
};

const START_OFFSETS: Record<string, { x: number; y: number }> = {
  up: { x: 0, y: 24 },
  down: { x: 0, y: -24 },
  left: { x: 30, y: 0 },
  right: { x: -30, y: 0 },
};
const NO_OFFSET = { x: 0, y: 0 };
const ARRIVAL_SPRING = spring({ tension: 70, friction: 11 });

/** Fades and slides its content in on mount. Pass increasing delays for list rows. */
export function FadeInView({
  children,
  delay = 0,
  duration = DURATION.slow,
  direction = 'up',
  style,
}: FadeInViewProps) {
  const reduced = useReducedMotion();
  const [from] = useState(() => (reduced ? NO_OFFSET : (START_OFFSETS[direction] ?? NO_OFFSET)));
  const opacity = useSharedValue(0);
  const offset = useSharedValue(1);

  useEffect(() => {
    const fade = {
      duration: reduced ? DURATION.fast : duration,
      easing: Easing.inOut(Easing.ease),
      reduceMotion: ReduceMotion.Never,
    };
    opacity.set(withDelay(reduced ? 0 : delay, withTiming(1, fade), ReduceMotion.Never));
    offset.set(withDelay(delay, withSpring(0, ARRIVAL_SPRING)));
  }, [delay, duration]);

  const animatedStyle = useAnimatedStyle(() => ({
    opacity: opacity.get(),
    transform: [{ translateX: from.x * offset.get() }, { translateY: from.y * offset.get() }],
  }));
  return <Animated.View style={[style, animatedStyle]}>{children}</Animated.View>;
}
