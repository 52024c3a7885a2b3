import { useReducedMotion } from '../useReducedMotion';
import { animated } from './animated';
import { swinging } from './loop';

const PULSE = animated({
  frames: { from: { opacity: 0.3 }, to: { opacity: 0.7 } },
  animationDuration: 1000,
  ...swinging,
});

/** The pulsing opacity of one loading shape, as a style. */
export const useShimmer = () => (useReducedMotion() ? { opacity: 0.5 } : PULSE);
