import type { ViewStyle } from 'react-native';
import { useReducedMotion } from '../useReducedMotion';

/**
 * Returns the style of a `MotionView` that springs to each new offset. `reducedMotion` skips the animation.
 */
export function useOffsetStyle(to: number, axis: 'x' | 'y' = 'x', reducedMotion = false) {
  const reduced = useReducedMotion();
  return {
    transform: [axis === 'x' ? { translateX: to } : { translateY: to }],
    transitionProperty: 'transform',
    transitionDuration: reducedMotion || reduced ? '0ms' : '360ms',
    transitionTimingFunction: 'cubic-bezier(0.3, 1.25, 0.5, 1)',
  } as ViewStyle;
}
