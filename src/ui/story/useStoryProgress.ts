import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { cancelAnimation, Easing, ReduceMotion, useSharedValue, withTiming } from 'react-native-reanimated';

/** Videos say how far they are a few times a second. */
const VIDEO_PROGRESS_MS = 250;

/** It tells the time, so it runs with reduced motion too. */
const linearTiming = (duration: number) => ({
  duration,
  easing: Easing.linear,
  reduceMotion: ReduceMotion.Never,
});

/** How much of a story has passed, from 0 to 1: by the clock, or as a video says. */
export function useStoryProgress(
  storyId: string | undefined,
  durationMs: number,
  isRunning: boolean,
  onEnd: () => void,
) {
  const progress = useSharedValue(0);
  /** By the clock: what a pause has left standing. */
  const elapsedBefore = useRef({ storyId, ms: 0 });
  const end = useEffectEvent(onEnd);
  useLayoutEffect(() => progress.set(0), [storyId]);
  useEffect(() => {
    if (!isRunning) return;
    if (elapsedBefore.current.storyId !== storyId) elapsedBefore.current = { storyId, ms: 0 };
    const elapsed = elapsedBefore.current;
    const startedAt = Date.now();
    const remainingMs = Math.max(0, durationMs - elapsed.ms);
    const timer = setTimeout(() => end(), remainingMs);
    progress.set(withTiming(1, linearTiming(remainingMs)));
    return () => {
      clearTimeout(timer);
      cancelAnimation(progress);
      elapsed.ms += Date.now() - startedAt;
    };
  }, [storyId, isRunning]);
  return {
    progress,
    onProgress: (part: number) => progress.set(withTiming(part, linearTiming(VIDEO_PROGRESS_MS))),
  };
}
