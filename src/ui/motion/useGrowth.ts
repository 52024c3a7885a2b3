import { useEffect, useState } from 'react';
import { MOTION } from '../../theme';
import { useReducedMotion } from '../useReducedMotion';
import { animated } from './animated';

const UP = animated({
  frames: { from: { transform: [{ translateY: '100%' }] }, to: { transform: [{ translateY: '0%' }] } },
  animationDuration: MOTION.countUp,
});
const ALONG = animated({
  frames: { from: { transform: [{ translateX: '-100%' }] }, to: { transform: [{ translateX: '0%' }] } },
  animationDuration: MOTION.countUp,
});

/** The style of a `MotionView` that grows inside its track, once, when it is first seen. */
export function useGrowth(way: 'up' | 'along') {
  const reduced = useReducedMotion();
  const [isGrown, setGrown] = useState(reduced);
  // Browsers would begin anew whenever it comes back into sight.
  useEffect(() => {
    const timer = setTimeout(() => setGrown(true), MOTION.countUp);
    return () => clearTimeout(timer);
  }, []);
  return !isGrown && (way === 'up' ? UP : ALONG);
}
