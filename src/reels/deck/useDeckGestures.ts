import { useEffect, useRef } from 'react';
import { ReduceMotion, useSharedValue, withTiming } from 'react-native-reanimated';
import { haptics } from '../../device/haptics';
import { usePan } from '../../ui/usePan';
import { useReducedMotion } from '../../ui/useReducedMotion';
import { horizontalStepOf, isHorizontalDrag } from './horizontalDrag';

const TURN_DURATION_MS = 260;
/** Minimum drag that changes the item, as a share of the height. */
const MIN_TURN_DISTANCE = 0.18;
/** A faster flick changes the item after any distance. In points per millisecond. */
const MIN_TURN_VELOCITY = 0.25;
/** Distance of a pull on the first item that refreshes the list. */
const REFRESH_DISTANCE = 110;

interface DeckGestureOptions {
  position: number;
  height: number;
  canSwipe: (step: 1 | -1) => boolean;
  onStep: (step: 1 | -1) => void;
  onSwipeSideways: (step: 1 | -1) => void;
  onRefresh: () => void;
}

/** Gestures of the swipe deck: one flick moves one item, which starts playing before the animation ends. */
export function useDeckGestures({
  position,
  height,
  canSwipe,
  onStep,
  onSwipeSideways,
  onRefresh,
}: DeckGestureOptions) {
  const reducedMotion = useReducedMotion();
  /** In items, like `position`; fractional during a swipe. */
  const animatedPosition = useSharedValue(position);
  const isHorizontal = useRef(false);
  const settle = (to: number) =>
    animatedPosition.set(
      withTiming(to, { duration: reducedMotion ? 1 : TURN_DURATION_MS, reduceMotion: ReduceMotion.Never }),
    );
  useEffect(() => settle(position), [position]);

  const pan = usePan({
    mouse: false,
    shouldHandle(move) {
      isHorizontal.current = isHorizontalDrag(move);
      return isHorizontal.current || (Math.abs(move.dy) > 8 && Math.abs(move.dy) > Math.abs(move.dx));
    },
    onMove({ dy }) {
      if (isHorizontal.current || !height) return;
      const progress = Math.max(-1, Math.min(1, -dy / height));
      // Rubber-band effect at both ends.
      animatedPosition.set(position + (canSwipe(progress > 0 ? 1 : -1) ? progress : progress / 4));
    },
    onEnd(move) {
      if (isHorizontal.current) {
        const step = horizontalStepOf(move);
        if (!step) return;
        haptics.select();
        return onSwipeSideways(step);
      }
      const { dy, vy } = move;
      const step = dy < 0 ? 1 : -1;
      const isIntentional =
        Math.abs(dy) > MIN_TURN_DISTANCE * height || (Math.abs(vy) > MIN_TURN_VELOCITY && vy < 0 === dy < 0);
      if (isIntentional && canSwipe(step)) return onStep(step);
      if (dy > REFRESH_DISTANCE && !canSwipe(-1)) onRefresh();
      settle(position);
    },
    onInterrupted: () => settle(position),
  });
  return { pan, animatedPosition };
}
