import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { cancelAnimation, Easing, ReduceMotion, useSharedValue, withTiming } from 'react-native-reanimated';

/** Videos say how far they are a few times a second. */
const VIDEO_STEP_MS = 250;

/** It tells the time, so it runs with reduced motion too. */
const evenly = (duration: number) => ({
  duration,
  easing: Easing.linear,
  reduceMotion: ReduceMotion.Never,
});

/** How much of a story has passed, from 0 to 1: by the clock, or as a video says. */
export function useStoryClock(
  storyId: string | undefined,
  lastsMs: number,
  runs: boolean,
  onEnd: () => void,
) {
  const progress = useSharedValue(0);
  /** By the clock: what a pause has left standing. */
  const passed = useRef({ storyId, ms: 0 });
  const end = useEffectEvent(onEnd);
  useLayoutEffect(() => progress.set(0), [storyId]);
  useEffect(() => {
    if (!runs) return;
    if (passed.current.storyId !== storyId) passed.current = { storyId, ms: 0 };
    const own = passed.current;
    const begun = Date.now();
    const left = Math.max(0, lastsMs - own.ms);
    const timer = setTimeout(() => end(), left);
    progress.set(withTiming(1, evenly(left)));
    return () => {
      clearTimeout(timer);
      cancelAnimation(progress);
      own.ms += Date.now() - begun;
    };
  }, [storyId, runs]);
  return {
    progress,
    onProgress: (part: number) => progress.set(withTiming(part, evenly(VIDEO_STEP_MS))),
  };
}
