import type { ViewStyle } from 'react-native';

const FADE = { in: 150, out: 250 };

/** The style of a `MotionView` that fades away, and quicker back again. */
export const useFade = (shown: boolean) =>
  ({
    opacity: shown ? 1 : 0,
    transitionProperty: 'opacity',
    transitionDuration: `${shown ? FADE.in : FADE.out}ms`,
  }) as unknown as ViewStyle;
