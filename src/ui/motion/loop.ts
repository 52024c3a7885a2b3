import { cubicBezier } from 'react-native-reanimated';

export const SINE_IN_OUT = cubicBezier(0.37, 0, 0.63, 1);
export const SINE_IN = cubicBezier(0.12, 0, 0.39, 0);
export const SINE_OUT = cubicBezier(0.61, 1, 0.88, 1);

/**
 * Settings of an infinite animation. It runs outside the JavaScript thread and stops when the view unmounts.
 */
export const infiniteLoop = { animationIterationCount: 'infinite' } as const;

/** Settings of an infinite animation that alternates its direction. */
export const alternatingLoop = {
  ...infiniteLoop,
  animationDirection: 'alternate',
  animationTimingFunction: SINE_IN_OUT,
} as const;

/** Returns the easing of slow glows. Only browsers reduce their frame rate. */
export const lowFrameRateEasing = (_ms: number, easing = SINE_IN_OUT) => easing;
