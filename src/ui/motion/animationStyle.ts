import type { ViewStyle } from 'react-native';
import { type CSSAnimationKeyframes, css } from 'react-native-reanimated';

type Keyframe = ViewStyle & { animationTimingFunction?: unknown };
type Keyframes = Record<string, Keyframe>;

export interface AnimationOptions {
  /** Keyframes by progress: `{ from, to }`. An array runs several animations in parallel. */
  frames: Keyframes | Keyframes[];
  animationDuration: number;
  animationTimingFunction?: unknown;
  animationIterationCount?: 'infinite' | number;
  animationDirection?: 'normal' | 'alternate';
}

/**
 * Returns an animation style for a `MotionView`, which runs outside the JavaScript thread. Create it once,
 * outside components.
 */
export const animationStyle = ({ frames, ...settings }: AnimationOptions) =>
  ({
    ...settings,
    animationName: [frames].flat().map((keyframes) => css.keyframes(keyframes as CSSAnimationKeyframes)),
  }) as ViewStyle;
