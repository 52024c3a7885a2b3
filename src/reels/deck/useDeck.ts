import { useEffect, useRef } from 'react';
import { ReduceMotion, useSharedValue, withTiming } from 'react-native-reanimated';
import { haptics } from '../../device/haptics';
import { usePan } from '../../ui/usePan';
import { useReducedMotion } from '../../ui/useReducedMotion';
import { asideStep, goesAside } from './aside';

const TURN_MS = 260;
/** A part of the height, and points a millisecond: either is enough to turn. */
const FAR = 0.18;
const FAST = 0.25;
/** Pulled down this far on the first one, the list is read anew. */
const PULL = 110;

interface DeckMoves {
  turn: number;
  height: number;
  canTurn: (step: 1 | -1) => boolean;
  onTurn: (step: 1 | -1) => void;
  onAside: (step: 1 | -1) => void;
  onPull: () => void;
}

/** Moves a pile of pages under a finger: one flick is one page, and what it shows starts before it stands still. */
export function useDeck({ turn, height, canTurn, onTurn, onAside, onPull }: DeckMoves) {
  const still = useReducedMotion();
  /** In pages, counted as `turn` is. */
  const at = useSharedValue(turn);
  const isAside = useRef(false);
  const settle = (to: number) =>
    at.set(withTiming(to, { duration: still ? 1 : TURN_MS, reduceMotion: ReduceMotion.Never }));
  useEffect(() => settle(turn), [turn]);

  const pan = usePan({
    mouse: false,
    claims(move) {
      isAside.current = goesAside(move);
      return isAside.current || (Math.abs(move.dy) > 8 && Math.abs(move.dy) > Math.abs(move.dx));
    },
    onMove({ dy }) {
      if (isAside.current || !height) return;
      const part = Math.max(-1, Math.min(1, -dy / height));
      // At an end it gives way a little.
      at.set(turn + (canTurn(part > 0 ? 1 : -1) ? part : part / 4));
    },
    onEnd(move) {
      if (isAside.current) {
        const step = asideStep(move);
        if (!step) return;
        haptics.select();
        return onAside(step);
      }
      const { dy, vy } = move;
      const step = dy < 0 ? 1 : -1;
      const isMeant = Math.abs(dy) > FAR * height || (Math.abs(vy) > FAST && vy < 0 === dy < 0);
      if (isMeant && canTurn(step)) return onTurn(step);
      if (dy > PULL && !canTurn(-1)) onPull();
      settle(turn);
    },
    onLost: () => settle(turn),
  });
  return { pan, at };
}
