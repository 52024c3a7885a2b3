import { useEffect, useRef, useState } from 'react';
import { View, type ViewStyle } from 'react-native';
import { DURATION, TRANSITION } from '../../theme';
import { useReducedMotion } from '../useReducedMotion';
import type { ToastMotionProps } from './ToastMotion';

export type { ToastMotionProps };

export const AWAY = -80;
export const LEAVE_MS = 250;

/** Drops a toast in, follows a finger, and lets it go. */
export function ToastMotion({ leaving, onSwipe, style, children }: ToastMotionProps) {
  const still = useReducedMotion();
  const [here, setHere] = useState(false);
  const [pull, setPull] = useState<{ x: number; y: number } | null>(null);
  const from = useRef<{ x: number; y: number } | null>(null);
  useEffect(() => {
    const frame = requestAnimationFrame(() => setHere(true));
    return () => cancelAnimationFrame(frame);
  }, []);

  const shown = here && !leaving;
  const release = () => {
    if (pull && (pull.y < -30 || Math.abs(pull.x) > 80)) onSwipe();
    from.current = null;
    setPull(null);
  };
  const moved = {
    opacity: shown ? 1 : 0,
    transform: [{ translateX: pull?.x ?? 0 }, { translateY: pull?.y ?? (shown || still ? 0 : AWAY) }],
    transitionProperty: 'transform, opacity',
    transitionDuration: pull ? '0ms' : `${leaving ? LEAVE_MS : DURATION.slow}ms`,
    transitionTimingFunction: leaving ? 'ease-in' : TRANSITION.spring,
    touchAction: 'none',
  } as unknown as ViewStyle;
  return (
    <View
      onPointerDown={({ nativeEvent: { clientX: x, clientY: y } }) => {
        from.current = { x, y };
      }}
      onPointerMove={({ nativeEvent: { clientX, clientY } }) => {
        if (!from.current) return;
        const x = clientX - from.current.x;
        const y = clientY - from.current.y;
        if (pull || Math.abs(x) > 8 || y < -5) setPull(y < 0 ? { x: 0, y } : { x, y: 0 });
      }}
      onPointerUp={release}
      onPointerCancel={release}
      onPointerLeave={release}
      style={[style, moved]}
    >
      {children}
    </View>
  );
}
