import { useAnimatedStyle, useDerivedValue, withTiming } from 'react-native-reanimated';

const FADE_MS = { in: 150, out: 250 };

/** The style of a `MotionView` that fades away, and quicker back again. */
export function useFadeStyle(isVisible: boolean) {
  const opacity = useDerivedValue(() =>
    withTiming(isVisible ? 1 : 0, { duration: isVisible ? FADE_MS.in : FADE_MS.out }),
  );
  return useAnimatedStyle(() => ({ opacity: opacity.get() }));
}
