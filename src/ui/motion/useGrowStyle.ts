import { useEffect, useState } from 'react';
import { MOTION } from '../../theme';
import { useReducedMotion } from '../useReducedMotion';
import { animationStyle } from './animationStyle';

const GROW_UP = animationStyle({
  frames: { from: { transform: [{ translateY: '100%' }] }, to: { transform: [{ translateY: '0%' }] } },
  animationDuration: MOTION.countUp,
});
const GROW_RIGHT = animationStyle({
  frames: { from: { transform: [{ translateX: '-100%' }] }, to: { transform: [{ translateX: '0%' }] } },
  animationDuration: MOTION.countUp,
});

/** Returns the style of a `MotionView` that grows inside its track, once after mounting. */
export function useGrowStyle(direction: 'up' | 'along') {
  const reduced = useReducedMotion();
  const [isFinished, setFinished] = useState(reduced);
  // Remove the animation afterwards: browsers restart it when the element becomes visible again.
  useEffect(() => {
    const timer = setTimeout(() => setFinished(true), MOTION.countUp);
    return () => clearTimeout(timer);
  }, []);
  return !isFinished && (direction === 'up' ? GROW_UP : GROW_RIGHT);
}
