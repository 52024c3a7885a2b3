import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { cancelAnimation, Easing, ReduceMotion, useSharedValue, withTiming } from 'react-native-reanimated';

/** Interval at which videos report their position. */
const VIDEO_PROGRESS_MS = 250;

/**
 * Returns a linear animation that ignores the reduced motion setting, because it shows the remaining time.
 */
const linearTiming = (duration: number) => ({
  duration,
  easing: Easing.linear,
  reduceMotion: ReduceMotion.Never,
});

/** Returns the progress of a story from 0 to 1, based on a timer or on the video's position. */
export function useStoryProgress(
  storyId: string | undefined,
  durationMs: number,
  isRunning: boolean,
  onEnd: () => void,
) {
  const progress = useSharedValue(0);
  /** Elapsed time before the last pause, for timed stories. */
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
    onProgress: (fraction: number) => progress.set(withTiming(fraction, linearTiming(VIDEO_PROGRESS_MS))),
  };
}
