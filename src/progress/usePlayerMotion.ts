/*
 * Drives the player's opening, closing and page turns from three shared values: opacity, scale and
 * horizontal offset. An effect on `open` animates the first two, and `turnTo` moves the third.
 * With reduced motion only a short fade remains and pages turn at once.
 */
import { useEffect } from 'react';
import {
  ReduceMotion,
  useAnimatedStyle,
  useSharedValue,
  withSpring,
  withTiming,
} from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { DURATION, spring } from '../theme';
import { useReducedMotion } from '../ui/useReducedMotion';
import { useWindow } from '../ui/useWindow';

const GROW = spring({ tension: 80, friction: 12 });
const ARRIVE = spring({ tension: 90, friction: 14 });
/**
 * Without this, Reanimated would skip the fade too when the system asks for reduced motion.
 */
const always = { reduceMotion: ReduceMotion.Never };

/** How the player comes and goes, and how its steps slide past. */
export function usePlayerMotion(open: boolean, leaveMs: number) {
  const still = useReducedMotion();
  const { width } = useWindow();
  const seen = useSharedValue(0);
  // Reduced motion starts at full size, because the effect then never touches the scale.
  const scale = useSharedValue(still ? 1 : 0.92);
  const offset = useSharedValue(0);

  useEffect(() => {
    seen.set(withTiming(open ? 1 : 0, { duration: still ? DURATION.fast : open ? 350 : leaveMs, ...always }));
    if (!still) scale.set(open ? withSpring(1, GROW) : withTiming(0.9, { duration: leaveMs }));
  }, [open]);

  /** Slides the step away, has the page turned, and brings the new one in from the other side. */
  const turnTo = (way: 'next' | 'prev', turn: () => void) => {
    if (still) return turn();
    const out = way === 'next' ? -width : width;
    offset.set(
      withTiming(out, { duration: 180 }, (isOver) => {
        'worklet';
        // Comes before the `isOver` check, so an interrupted slide still turns its page.
        scheduleOnRN(turn);
        if (!isOver) return;
        // With a width of 400, 'next' leaves at -400, jumps to 400 and springs to 0.
        offset.set(-out);
        offset.set(withSpring(0, ARRIVE));
      }),
    );
  };

  const veil = useAnimatedStyle(() => ({ opacity: seen.get() }));
  const rise = useAnimatedStyle(() => ({ opacity: seen.get(), transform: [{ scale: scale.get() }] }));
  const slide = useAnimatedStyle(() => ({ transform: [{ translateX: offset.get() }] }));
  return { veil, rise, slide, turnTo };
}
