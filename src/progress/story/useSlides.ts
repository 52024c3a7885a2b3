import { useEffect, useState } from 'react';
import { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { useReducedMotion } from '../../ui/useReducedMotion';

const FADE_OUT_MS = 150;
const FADE_IN_MS = 250;

/** Changes slides: the old one fades out before the next one fades in. */
export function useSlides(count: number, onEnd: () => void) {
  const reducedMotion = useReducedMotion();
  const [index, setIndex] = useState(0);
  /** Displayed slide; it changes after the fade-out. */
  const [displayedIndex, setDisplayedIndex] = useState(0);
  /** Highest slide index shown so far. */
  const [maxIndex, setMaxIndex] = useState(-1);
  const light = useSharedValue(1);

  const goToSlide = (to: number) => {
    setMaxIndex(Math.max(maxIndex, index));
    setIndex(to);
    if (reducedMotion) setDisplayedIndex(to);
  };
  useEffect(() => {
    // Also runs if the user returned before the fade-out had ended.
    if (displayedIndex === index) return light.set(withTiming(1, { duration: FADE_IN_MS }));
    light.set(
      withTiming(0, { duration: FADE_OUT_MS }, (isOver) => {
        'worklet';
        if (isOver) scheduleOnRN(setDisplayedIndex, index);
      }),
    );
  }, [index, displayedIndex]);

  return {
    index,
    displayedIndex,
    /** The numbers have already counted up. */
    wasSeen: displayedIndex <= maxIndex,
    next: () => (index < count - 1 ? goToSlide(index + 1) : onEnd()),
    previous: () => index > 0 && goToSlide(index - 1),
    style: useAnimatedStyle(() => ({ opacity: light.get() })),
  };
}
