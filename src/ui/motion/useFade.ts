import { useAnimatedStyle, useDerivedValue, withTiming } from 'react-native-reanimated';

const FADE = { in: 150, out: 250 };

/** The style of a `MotionView` that fades away, and quicker back again. */
export function useFade(shown: boolean) {
  const seen = useDerivedValue(() => withTiming(shown ? 1 : 0, { duration: shown ? FADE.in : FADE.out }));
  return useAnimatedStyle(() => ({ opacity: seen.get() }));
}
