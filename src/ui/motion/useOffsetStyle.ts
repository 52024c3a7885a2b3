import { useEffect } from 'react';
import { useAnimatedStyle, useSharedValue, withSpring } from 'react-native-reanimated';
import { spring } from '../../theme';
import { useReducedMotion } from '../useReducedMotion';

const OFFSET_SPRING = spring({ tension: 80, friction: 12 });

/**
 * Returns the style of a `MotionView` that springs to each new offset. `reducedMotion` skips the animation.
 */
export function useOffsetStyle(to: number, axis: 'x' | 'y' = 'x', reducedMotion = false) {
  const reduced = useReducedMotion();
  const offset = useSharedValue(to);
  useEffect(() => {
    offset.set(reducedMotion || reduced ? to : withSpring(to, OFFSET_SPRING));
  }, [to]);
  return useAnimatedStyle(() => ({
    transform: [axis === 'x' ? { translateX: offset.get() } : { translateY: offset.get() }],
  }));
}
