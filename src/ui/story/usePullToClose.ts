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

const RETURN_SPRING = spring(MOTION.bounce);
const CLOSE_DISTANCE = 120;
/** In points per millisecond. */
const CLOSE_VELOCITY = 0.9;

/** Fades a full page in and out, and closes it when it is pulled down. */
export function usePullToClose(open: boolean, onClose: () => void) {
  const isReduced = useReducedMotion();
  const opacity = useSharedValue(0);
  const dragOffset = useSharedValue(0);
  useEffect(() => {
    const duration = isReduced ? DURATION.fast : DURATION.base;
    opacity.set(withTiming(open ? 1 : 0, { duration, reduceMotion: ReduceMotion.Never }));
  }, [open]);
  const pan = usePan({
    // A slight mouse movement during a click must not start a drag.
    mouse: false,
    shouldHandle: ({ dx, dy }) => dy > 10 && dy > 2 * Math.abs(dx),
    onMove: ({ dy }) => dragOffset.set(Math.max(0, dy)),
    onEnd({ dy, vy }) {
      if (dy > CLOSE_DISTANCE || vy > CLOSE_VELOCITY) onClose();
      else dragOffset.set(withSpring(0, RETURN_SPRING));
    },
    onInterrupted: () => dragOffset.set(withSpring(0, RETURN_SPRING)),
  });
  const style = useAnimatedStyle(() => ({
    opacity: opacity.get(),
    transform: [{ translateY: dragOffset.get() }, { scale: 1 - Math.min(dragOffset.get(), 400) / 4000 }],
  }));
  return { pan, style };
}
