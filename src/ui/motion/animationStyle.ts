import type { ViewStyle } from 'react-native';
import { type CSSAnimationKeyframes, css } from 'react-native-reanimated';

type Keyframe = ViewStyle & { animationTimingFunction?: unknown };
type Keyframes = Record<string, Keyframe>;

export interface AnimationOptions {
  /** What happens, by share of the way: { from, to }; several run side by side. */
  frames: Keyframes | Keyframes[];
  animationDuration: number;
  animationTimingFunction?: unknown;
  animationIterationCount?: 'infinite' | number;
  animationDirection?: 'normal' | 'alternate';
}

/** The style of a `MotionView` that moves by itself, off the script thread. Made once, outside components. */
export const animationStyle = ({ frames, ...settings }: AnimationOptions) =>
  ({
    ...settings,
    animationName: [frames].flat().map((keyframes) => css.keyframes(keyframes as CSSAnimationKeyframes)),
  }) as ViewStyle;
