import { useAnimatedStyle, useDerivedValue, withTiming } from 'react-native-reanimated';

const FADE_MS = { in: 150, out: 250 };

/** Returns the style of a `MotionView` that fades in and out. */
export function useFadeStyle(isVisible: boolean) {
  const opacity = useDerivedValue(() =>
    withTiming(isVisible ? 1 : 0, { duration: isVisible ? FADE_MS.in : FADE_MS.out }),
  );
  return useAnimatedStyle(() => ({ opacity: opacity.get() }));
}
