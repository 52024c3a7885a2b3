/*
 * Computes a layer's styles on each render and leaves the movement between them to CSS
 * transitions. The layer is first rendered in its hidden position and shown one frame later, which
 * gives the browser a start to animate from. Closing switches to the exit position and a shorter
 * curve in the same render. A drag is kept in React state and added to the vertical offset.
 */
import { useEffect, useState } from 'react';
import type { ViewStyle } from 'react-native';
import { isStaticShellVisible } from '../../core/staticShell';
import { DURATION } from '../../theme';
import { useReducedMotion } from '../useReducedMotion';
import type { SheetKind } from './Sheet';

const transitionStyle = (what: string, duration: number, curve: string) => ({
  transitionProperty: what,
  transitionDuration: `${duration}ms`,
  transitionTimingFunction: curve,
});

/**
 * Returns the entry and exit animation of a layer as CSS transitions. `dragged` is the offset of a drag
 * gesture.
 */
export function useLayerMotion(kind: SheetKind | 'card', open: boolean, height: number, width: number) {
  const reducedMotion = useReducedMotion();
  // If this starts as true, an open layer is in place from its first render and has no entry.
  const [isMounted, setMounted] = useState(isStaticShellVisible);
  const [dragOffset, setDragOffset] = useState(0);
  useEffect(() => {
    const frame = requestAnimationFrame(() => setMounted(true));
    return () => cancelAnimationFrame(frame);
  }, []);

  const isHorizontal = kind === 'full' || kind === 'panel';
  const isVisible = isMounted && open;
  // A bottom layer waits at 300 before its entry and leaves to `height`; zero stands for the kinds
  // that scale instead.
  const hiddenOffset = isHorizontal ? width : kind !== 'bottom' ? 0 : open ? 300 : height;
  const offset = isVisible || reducedMotion ? 0 : hiddenOffset;
  const scale = isVisible || reducedMotion || hiddenOffset ? 1 : 0.96;
  const opacityStyle = {
    opacity: isVisible ? 1 : 0,
    ...transitionStyle('opacity', reducedMotion ? DURATION.fast : DURATION.base, 'ease'),
  };
  const transition = open
    ? transitionStyle('transform, opacity', DURATION.slow, 'cubic-bezier(0.22, 1, 0.36, 1)')
    : transitionStyle('transform, opacity', DURATION.base, 'ease-in');
  // With reduced motion the body gets the opacity transition alone. The properties after the
  // spread must stay there, because they override its opacity and duration.
  return {
    backdrop: opacityStyle as ViewStyle,
    body: {
      ...(reducedMotion ? opacityStyle : transition),
      opacity: isVisible || (isHorizontal && !reducedMotion) ? 1 : 0,
      transform: isHorizontal ? [{ translateX: offset }] : [{ translateY: offset + dragOffset }, { scale }],
      // No transition while dragging, so that the sheet follows the finger.
      ...(dragOffset > 0 && { transitionDuration: '0ms' }),
    } as ViewStyle,
    dragged: { set: setDragOffset },
  };
}
