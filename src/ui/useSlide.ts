import { useEffect, useState } from 'react';
import { useAnimatedStyle, useSharedValue, withSpring } from 'react-native-reanimated';
import { spring } from '../theme';
import { useReducedMotion } from './useReducedMotion';

const SLIDE = spring({ tension: 80, friction: 12 });

/** The highlight of equal fields in a row: moves to the chosen one, stands still on first showing. */
export function useSlide(count: number, chosen: number) {
  const [width, setWidth] = useState(0);
  const still = useReducedMotion();
  const x = useSharedValue(0);
  const field = count ? width / count : 0;
  const [moved, setMoved] = useState(false);
  useEffect(() => {
    const to = Math.max(0, chosen) * field;
    x.set(moved && !still ? withSpring(to, SLIDE) : to);
    if (field) setMoved(true);
  }, [chosen, field]);
  const style = useAnimatedStyle(() => ({ transform: [{ translateX: x.get() }] }));
  return { field, style, measure: setWidth, visible: chosen >= 0 && field > 0 };
}
