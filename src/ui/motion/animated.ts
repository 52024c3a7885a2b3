import type { ViewStyle } from 'react-native';
import { type CSSAnimationKeyframes, css } from 'react-native-reanimated';

type Step = ViewStyle & { animationTimingFunction?: unknown };
type Steps = Record<string, Step>;

export interface Animation {
  /** What happens, by share of the way: { from, to }; several run side by side. */
  frames: Steps | Steps[];
  animationDuration: number;
  animationTimingFunction?: unknown;
  animationIterationCount?: 'infinite' | number;
  animationDirection?: 'normal' | 'alternate';
}

/** The style of a `MotionView` that moves by itself, off the script thread. Made once, outside components. */
export const animated = ({ frames, ...settings }: Animation) =>
  ({
    ...settings,
    animationName: [frames].flat().map((one) => css.keyframes(one as CSSAnimationKeyframes)),
  }) as ViewStyle;
