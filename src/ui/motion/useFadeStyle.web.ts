import type { ViewStyle } from 'react-native';

const FADE_MS = { in: 150, out: 250 };

/** Returns the style of a `MotionView` that fades in and out. */
export const useFadeStyle = (isVisible: boolean) =>
  ({
    opacity: isVisible ? 1 : 0,
    transitionProperty: 'opacity',
    transitionDuration: `${isVisible ? FADE_MS.in : FADE_MS.out}ms`,
  }) as unknown as ViewStyle;
