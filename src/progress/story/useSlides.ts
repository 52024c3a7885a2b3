import { useEffect, useState } from 'react';
import { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { useReducedMotion } from '../../ui/useReducedMotion';

const OUT_MS = 150;
const IN_MS = 250;

/** Turns slides over: the last one fades out before the next one fades in. */
export function useSlides(count: number, onEnd: () => void) {
  const still = useReducedMotion();
  const [index, setIndex] = useState(0);
  /** The one to be seen, until it has faded. */
  const [shown, setShown] = useState(0);
  /** Up to which slide somebody has been. */
  const [furthest, setFurthest] = useState(-1);
  const light = useSharedValue(1);

  const go = (to: number) => {
    setFurthest(Math.max(furthest, index));
    setIndex(to);
    if (still) setShown(to);
  };
  useEffect(() => {
    // Also where somebody turned back before the last one had gone.
    if (shown === index) return light.set(withTiming(1, { duration: IN_MS }));
    light.set(
      withTiming(0, { duration: OUT_MS }, (isOver) => {
        'worklet';
        if (isOver) scheduleOnRN(setShown, index);
      }),
    );
  }, [index, shown]);

  return {
    index,
    shown,
    /** Its figures have run up before. */
    wasSeen: shown <= furthest,
    next: () => (index < count - 1 ? go(index + 1) : onEnd()),
    previous: () => index > 0 && go(index - 1),
    style: useAnimatedStyle(() => ({ opacity: light.get() })),
  };
}
