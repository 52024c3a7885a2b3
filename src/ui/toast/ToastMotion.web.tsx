import { useEffect, useState } from 'react';
import { View, type ViewStyle } from 'react-native';
import { DURATION, TRANSITION } from '../../theme';
import { useReducedMotion } from '../useReducedMotion';
import type { ToastMotionProps } from './ToastMotion';

export type { ToastMotionProps };

export const AWAY = -80;
export const LEAVE_MS = 250;

/** Drops a toast in, and lets it go. */
export function ToastMotion({ leaving, style, children }: ToastMotionProps) {
  const still = useReducedMotion();
  const [here, setHere] = useState(false);
  useEffect(() => {
    const frame = requestAnimationFrame(() => setHere(true));
    return () => cancelAnimationFrame(frame);
  }, []);

  const shown = here && !leaving;
  const moved = {
    opacity: shown ? 1 : 0,
    transform: [{ translateY: shown || still ? 0 : AWAY }],
    transitionProperty: 'transform, opacity',
    transitionDuration: `${leaving ? LEAVE_MS : DURATION.slow}ms`,
    transitionTimingFunction: leaving ? 'ease-in' : TRANSITION.spring,
  } as unknown as ViewStyle;
  return (
    <View pointerEvents="box-none" style={[style, moved]}>
      {children}
    </View>
  );
}
