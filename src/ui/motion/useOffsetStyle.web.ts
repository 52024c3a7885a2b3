import type { ViewStyle } from 'react-native';
import { useReducedMotion } from '../useReducedMotion';

/** The style of a `MotionView` that springs to each new offset; `still` puts it there at once. */
export function useOffsetStyle(to: number, axis: 'x' | 'y' = 'x', still = false) {
  const reduced = useReducedMotion();
  return {
    transform: [axis === 'x' ? { translateX: to } : { translateY: to }],
    transitionProperty: 'transform',
    transitionDuration: still || reduced ? '0ms' : '360ms',
    transitionTimingFunction: 'cubic-bezier(0.3, 1.25, 0.5, 1)',
  } as ViewStyle;
}
