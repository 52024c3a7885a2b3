import { useEffect } from 'react';
import {
  ReduceMotion,
  useAnimatedStyle,
  useSharedValue,
  withSpring,
  withTiming,
} from 'react-native-reanimated';
import { DURATION, MOTION, spring } from '../../theme';
import { usePan } from '../usePan';
import { useReducedMotion } from '../useReducedMotion';

const BACK = spring(MOTION.bounce);
const FAR = 120;
/** Points a millisecond. */
const FAST = 0.9;

/** Fades a whole page in and out, and lets a finger pull it down to close it. */
export function usePullAway(open: boolean, onClose: () => void) {
  const still = useReducedMotion();
  const seen = useSharedValue(0);
  const pulled = useSharedValue(0);
  useEffect(() => {
    const duration = still ? DURATION.fast : DURATION.base;
    seen.set(withTiming(open ? 1 : 0, { duration, reduceMotion: ReduceMotion.Never }));
  }, [open]);
  const pan = usePan({
    // A mouse that moves while it presses still clicks.
    mouse: false,
    claims: ({ dx, dy }) => dy > 10 && dy > 2 * Math.abs(dx),
    onMove: ({ dy }) => pulled.set(Math.max(0, dy)),
    onEnd({ dy, vy }) {
      if (dy > FAR || vy > FAST) onClose();
      else pulled.set(withSpring(0, BACK));
    },
    onLost: () => pulled.set(withSpring(0, BACK)),
  });
  const style = useAnimatedStyle(() => ({
    opacity: seen.get(),
    transform: [{ translateY: pulled.get() }, { scale: 1 - Math.min(pulled.get(), 400) / 4000 }],
  }));
  return { pan, style };
}
