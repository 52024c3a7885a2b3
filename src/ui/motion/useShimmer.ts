/*
 * Pulses a placeholder's opacity between 0.3 and 0.7, or holds it at the midpoint, 0.5, when
 * motion is reduced.
 */
import { useReducedMotion } from '../useReducedMotion';
import { animationStyle } from './animationStyle';
import { alternatingLoop } from './loop';

/**
 * Alternating makes a full pulse last two seconds.
 */
const PULSE_ANIMATION = animationStyle({
  frames: { from: { opacity: 0.3 }, to: { opacity: 0.7 } },
  animationDuration: 1000,
  ...alternatingLoop,
});

/** Returns the pulsing style of a placeholder shape. */
export const useShimmer = () => (useReducedMotion() ? { opacity: 0.5 } : PULSE_ANIMATION);
