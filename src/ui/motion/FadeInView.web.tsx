import { useEffect, useState } from 'react';
import type { ViewStyle } from 'react-native';
import { isStaticShellVisible } from '../../core/staticShell';
import { DURATION } from '../../theme';
import { useReducedMotion } from '../useReducedMotion';
import { animationStyle } from './animationStyle';
import type { FadeInViewProps } from './FadeInView';
import { MotionView } from './MotionView';

export type { FadeInViewProps };

const arrivalAnimation = (x: number, y: number) =>
  animationStyle({
    frames: {
      from: { opacity: 0, transform: [{ translateX: x }, { translateY: y }] },
      to: { opacity: 1, transform: [{ translateX: 0 }, { translateY: 0 }] },
    },
    animationDuration: DURATION.slow,
    animationTimingFunction: 'cubic-bezier(0.22, 1, 0.36, 1)',
  });

const FADE_ONLY = arrivalAnimation(0, 0);
const ARRIVAL_ANIMATIONS: Record<string, ViewStyle> = {
  up: arrivalAnimation(0, 24),
  down: arrivalAnimation(0, -24),
  left: arrivalAnimation(30, 0),
  right: arrivalAnimation(-30, 0),
};

/** Fades and slides its content in on mount. Pass increasing delays for list rows. */
export function FadeInView({
  children,
  delay = 0,
  duration = DURATION.slow,
  direction = 'up',
  style,
}: FadeInViewProps) {
  const reduced = useReducedMotion();
  // Don't animate content that the static start page already shows. Remove the animation afterwards, because
  // browsers restart it when the element moves or becomes visible again.
  const [isFinished, setFinished] = useState(isStaticShellVisible);
  useEffect(() => {
    const timer = setTimeout(() => setFinished(true), delay + duration);
    return () => clearTimeout(timer);
  }, []);
  const [animation] = useState(() => (reduced ? FADE_ONLY : (ARRIVAL_ANIMATIONS[direction] ?? FADE_ONLY)));
  if (isFinished) return <MotionView style={style}>{children}</MotionView>;
  const timing = {
    animationDuration: `${reduced ? DURATION.fast : duration}ms`,
    animationDelay: `${reduced ? 0 : delay}ms`,
    animationFillMode: 'backwards',
  } as ViewStyle;
  return <MotionView style={[style, animation, timing]}>{children}</MotionView>;
}
