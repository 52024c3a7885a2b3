/*
 * Fades and slides a toast with CSS transitions instead of an animation library. Mounting and
 * `leaving` together decide between the hidden and the visible style, and the browser animates the
 * change. Reduced motion keeps the offset at 0, which leaves the fade.
 */
import { useEffect, useState } from 'react';
import { View, type ViewStyle } from 'react-native';
import { DURATION, TRANSITION } from '../../theme';
import { useReducedMotion } from '../useReducedMotion';
import type { ToastMotionProps } from './ToastMotion';

export type { ToastMotionProps };

export const TOAST_HIDDEN_OFFSET = -80;
export const TOAST_EXIT_MS = 250;

export function ToastMotion({ leaving, style, children }: ToastMotionProps) {
  const reducedMotion = useReducedMotion();
  const [isMounted, setMounted] = useState(false);
  useEffect(() => {
    // A transition needs a rendered starting style, so the toast is hidden at first and turns
    // visible in an animation frame.
    const frame = requestAnimationFrame(() => setMounted(true));
    return () => cancelAnimationFrame(frame);
  }, []);

  const isVisible = isMounted && !leaving;
  const transitionStyle = {
    opacity: isVisible ? 1 : 0,
    transform: [{ translateY: isVisible || reducedMotion ? 0 : TOAST_HIDDEN_OFFSET }],
    transitionProperty: 'transform, opacity',
    transitionDuration: `${leaving ? TOAST_EXIT_MS : DURATION.slow}ms`,
    transitionTimingFunction: leaving ? 'ease-in' : TRANSITION.spring,
  } as unknown as ViewStyle;
  return (
    <View pointerEvents="box-none" style={[style, transitionStyle]}>
      {children}
    </View>
  );
}
