/*
 * Fades and scales the tutorial player as `open` changes, and moves its steps sideways through
 * `animateStep`. The caller changes the step in a callback, which runs between the way out and the
 * way in. Opacity is shared by the backdrop and the card, so the two fade in step.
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

const GROW_SPRING = spring({ tension: 80, friction: 12 });
const ENTER_SPRING = spring({ tension: 90, friction: 14 });
/**
 * Keeps the fade running under the system's reduced motion setting, where Reanimated would
 * otherwise jump to the end value.
 */
const NEVER_REDUCED = { reduceMotion: ReduceMotion.Never };

/** Enter and exit animations of the tutorial player, and the transition between steps. */
export function useTutorialMotion(open: boolean, leaveMs: number) {
  const reducedMotion = useReducedMotion();
  const { width } = useWindow();
  const opacity = useSharedValue(0);
  const scale = useSharedValue(reducedMotion ? 1 : 0.92);
  const offset = useSharedValue(0);

  useEffect(() => {
    opacity.set(
      withTiming(open ? 1 : 0, {
        duration: reducedMotion ? DURATION.fast : open ? 350 : leaveMs,
        ...NEVER_REDUCED,
      }),
    );
    // Opening springs from 0.92 to 1; closing shrinks to 0.9 within `leaveMs`, the same time as
    // the fade.
    if (!reducedMotion) scale.set(open ? withSpring(1, GROW_SPRING) : withTiming(0.9, { duration: leaveMs }));
  }, [open]);

  /** Slides the step out, calls `changeStep`, and slides the new one in. */
  const animateStep = (direction: 'next' | 'prev', changeStep: () => void) => {
    if (reducedMotion) return changeStep();
    const exitOffset = direction === 'next' ? -width : width;
    offset.set(
      withTiming(exitOffset, { duration: 180 }, (isOver) => {
        'worklet';
        // The callback runs on the UI thread, so `changeStep` has to be scheduled back on the
        // React Native thread.
        scheduleOnRN(changeStep);
        // After an interruption another animation owns the offset, and this one must not move it.
        if (!isOver) return;
        offset.set(-exitOffset);
        offset.set(withSpring(0, ENTER_SPRING));
      }),
    );
  };

  const backdrop = useAnimatedStyle(() => ({ opacity: opacity.get() }));
  const cardStyle = useAnimatedStyle(() => ({ opacity: opacity.get(), transform: [{ scale: scale.get() }] }));
  const slide = useAnimatedStyle(() => ({ transform: [{ translateX: offset.get() }] }));
  return { backdrop, cardStyle, slide, animateStep };
}
