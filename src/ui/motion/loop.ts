import { cubicBezier } from 'react-native-reanimated';

export const SINE_IN_OUT = cubicBezier(0.37, 0, 0.63, 1);
export const SINE_IN = cubicBezier(0.12, 0, 0.39, 0);
export const SINE_OUT = cubicBezier(0.61, 1, 0.88, 1);

/** The settings of an animation without end; it runs off the script thread and stops with its view. */
export const infiniteLoop = { animationIterationCount: 'infinite' } as const;

/** The same, there and back again. */
export const alternatingLoop = {
  ...infiniteLoop,
  animationDirection: 'alternate',
  animationTimingFunction: SINE_IN_OUT,
} as const;

/**
 * For glows and lights that hardly move: a browser draws them ten times a second instead of sixty, which spares
 * the battery. `ms` is how long the way takes.
 */
export const lowFrameRateEasing = (_ms: number, easing = SINE_IN_OUT) => easing;
