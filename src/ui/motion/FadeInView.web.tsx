import { useEffect, useState } from 'react';
import type { ViewStyle } from 'react-native';
import { isOpening } from '../../core/takeOver';
import { DURATION } from '../../theme';
import { useReducedMotion } from '../useReducedMotion';
import { animated } from './animated';
import type { FadeInViewProps } from './FadeInView';
import { MotionView } from './MotionView';

export type { FadeInViewProps };

const arrive = (x: number, y: number) =>
  animated({
    frames: {
      from: { opacity: 0, transform: [{ translateX: x }, { translateY: y }] },
      to: { opacity: 1, transform: [{ translateX: 0 }, { translateY: 0 }] },
    },
    animationDuration: DURATION.slow,
    animationTimingFunction: 'cubic-bezier(0.22, 1, 0.36, 1)',
  });

const STILL = arrive(0, 0);
const FROM: Record<string, ViewStyle> = {
  up: arrive(0, 24),
  down: arrive(0, -24),
  left: arrive(30, 0),
  right: arrive(-30, 0),
};

/** Fades and slides in when it is first shown. Rows of a list give each a little more delay. */
export function FadeInView({
  children,
  delay = 0,
  duration = DURATION.slow,
  direction = 'up',
  style,
}: FadeInViewProps) {
  const reduced = useReducedMotion();
  // What the page itself has shown already is simply there. So is what has arrived: browsers would begin anew when it
  // moves in its list, or comes back into sight.
  const [isHere, setHere] = useState(isOpening);
  useEffect(() => {
    const timer = setTimeout(() => setHere(true), delay + duration);
    return () => clearTimeout(timer);
  }, []);
  const [way] = useState(() => (reduced ? STILL : (FROM[direction] ?? STILL)));
  if (isHere) return <MotionView style={style}>{children}</MotionView>;
  const timing = {
    animationDuration: `${reduced ? DURATION.fast : duration}ms`,
    animationDelay: `${reduced ? 0 : delay}ms`,
    animationFillMode: 'backwards',
  } as ViewStyle;
  return <MotionView style={[style, way, timing]}>{children}</MotionView>;
}
