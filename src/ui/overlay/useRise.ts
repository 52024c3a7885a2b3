/*
 * Keeps a layer's opacity, offset and scale in Reanimated shared values and starts their
 * animations whenever `open` changes. The kind decides the movement: a vertical spring for bottom
 * layers, a sideways slide for full and panel layers, a small change of scale for the rest. The
 * animated styles for the veil and the body read these values, together with the drag offset that
 * the caller sets.
 */
import { useEffect } from 'react';
import {
  Easing,
  ReduceMotion,
  useAnimatedStyle,
  useSharedValue,
  withSpring,
  withTiming,
} from 'react-native-reanimated';
import { DURATION, spring } from '../../theme';
import { useReducedMotion } from '../useReducedMotion';
import type { SheetKind } from './Sheet';

const RISE = spring({ tension: 70, friction: 12 });
const fade = (duration: number) => ({ duration, reduceMotion: ReduceMotion.Never });

/** How a layer comes and goes; `dragged` is the finger's part of the way down. */
export function useRise(as: SheetKind | 'card', open: boolean, height: number, width: number) {
  const still = useReducedMotion();
  const way = as === 'bottom' ? 300 : as === 'full' || as === 'panel' ? width : 0;
  const seen = useSharedValue(0);
  // With reduced motion the offset starts at 0 and the scale at 1, so the effect can return after
  // the fade.
  const offset = useSharedValue(still ? 0 : way);
  const scale = useSharedValue(way || still ? 1 : 0.96);
  const dragged = useSharedValue(0);

  useEffect(() => {
    const out = { duration: DURATION.base, easing: Easing.in(Easing.quad) };
    seen.set(withTiming(open ? 1 : 0, fade(still ? DURATION.fast : DURATION.base)));
    if (still) return;
    if (open) {
      scale.set(withTiming(1, { duration: DURATION.base, easing: Easing.out(Easing.quad) }));
      offset.set(
        as === 'bottom'
          ? withSpring(0, RISE)
          : withTiming(0, { duration: DURATION.slow, easing: Easing.out(Easing.cubic) }),
      );
    } else if (way) {
      offset.set(withTiming(as === 'bottom' ? height : way, out));
    } else {
      scale.set(withTiming(0.96, out));
    }
  }, [open]);

  const across = as === 'full' || as === 'panel';
  const veil = useAnimatedStyle(() => ({ opacity: seen.get() }));
  // Layers that move sideways stay opaque while they slide; the others fade along with the veil.
  const body = useAnimatedStyle(() => ({
    opacity: across && !still ? 1 : seen.get(),
    transform: across
      ? [{ translateX: offset.get() }]
      : [{ translateY: offset.get() + dragged.get() }, { scale: scale.get() }],
  }));
  return { veil, body, dragged };
}
