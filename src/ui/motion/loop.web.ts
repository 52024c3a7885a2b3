export const SINE_IN_OUT = 'cubic-bezier(0.37, 0, 0.63, 1)';
export const SINE_IN = 'cubic-bezier(0.12, 0, 0.39, 0)';
export const SINE_OUT = 'cubic-bezier(0.61, 1, 0.88, 1)';

/** Settings of an infinite animation. The browser stops it when the element is removed. */
export const infiniteLoop = { animationIterationCount: 'infinite' } as const;

/** Settings of an infinite animation that alternates its direction. */
export const alternatingLoop = {
  ...infiniteLoop,
  animationDirection: 'alternate',
  animationTimingFunction: SINE_IN_OUT,
} as const;

/**
 * Returns the easing of a slow glow that lasts `ms`. It renders 10 instead of 60 frames per second to save
 * battery.
 */
export const lowFrameRateEasing = (ms: number, _easing?: string) => `steps(${Math.round(ms / 100)})`;
