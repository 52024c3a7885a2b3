export const SINE_IN_OUT = 'cubic-bezier(0.37, 0, 0.63, 1)';
export const SINE_IN = 'cubic-bezier(0.12, 0, 0.39, 0)';
export const SINE_OUT = 'cubic-bezier(0.61, 1, 0.88, 1)';

/** The settings of an animation without end; the browser runs it and stops it with its view. */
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
export const lowFrameRateEasing = (ms: number, _easing?: string) => `steps(${Math.round(ms / 100)})`;
