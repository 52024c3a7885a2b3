/*
 * Derives the styles of a layer from `open` and a flag that turns true one frame after mounting,
 * and lets CSS transitions animate the difference. A sideways layer is moved by the width, a
 * bottom layer down, and other kinds are scaled. The drag offset lives in state, so each
 * `dragged.set` with a new value renders the hook's component again.
 */
import { useEffect, useState } from 'react';
import type { ViewStyle } from 'react-native';
import { isOpening } from '../../core/takeOver';
import { DURATION } from '../../theme';
import { useReducedMotion } from '../useReducedMotion';
import type { SheetKind } from './Sheet';

const moving = (what: string, duration: number, curve: string) => ({
  transitionProperty: what,
  transitionDuration: `${duration}ms`,
  transitionTimingFunction: curve,
});

/** How a layer comes and goes, by the browser's own style sheets; `dragged` is the finger's part of the way down. */
export function useRise(as: SheetKind | 'card', open: boolean, height: number, width: number) {
  const still = useReducedMotion();
  const [isHere, setHere] = useState(isOpening);
  const [pulled, set] = useState(0);
  useEffect(() => {
    // Without this extra frame the browser would see just the final style and have nothing to
    // animate from.
    const frame = requestAnimationFrame(() => setHere(true));
    return () => cancelAnimationFrame(frame);
  }, []);

  const across = as === 'full' || as === 'panel';
  const shown = isHere && open;
  const away = across ? width : as !== 'bottom' ? 0 : open ? 300 : height;
  const offset = shown || still ? 0 : away;
  // A layer that slides keeps scale 1; 0.96 applies where `away` is 0.
  const scale = shown || still || away ? 1 : 0.96;
  const seen = {
    opacity: shown ? 1 : 0,
    ...moving('opacity', still ? DURATION.fast : DURATION.base, 'ease'),
  };
  // The curve changes in the same render as the target position, so it already applies to that
  // move.
  const way = open
    ? moving('transform, opacity', DURATION.slow, 'cubic-bezier(0.22, 1, 0.36, 1)')
    : moving('transform, opacity', DURATION.base, 'ease-in');
  return {
    veil: seen as ViewStyle,
    body: {
      ...(still ? seen : way),
      opacity: shown || (across && !still) ? 1 : 0,
      transform: across ? [{ translateX: offset }] : [{ translateY: offset + pulled }, { scale }],
      // It stays under the finger.
      ...(pulled > 0 && { transitionDuration: '0ms' }),
    } as ViewStyle,
    dragged: { set },
  };
}
