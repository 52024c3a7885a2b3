import { StyleSheet, type ViewStyle } from 'react-native';
import type { AnimationOptions } from './animationStyle';

const PIXEL_TRANSFORMS = ['translateX', 'translateY'];

/** Steps take no list of transforms, only its text. */
const cssTransform = (transform: object[]) =>
  transform
    .flatMap((transformItem) => Object.entries(transformItem))
    .map(
      ([name, value]) =>
        `${name}(${typeof value === 'number' && PIXEL_TRANSFORMS.includes(name) ? `${value}px` : value})`,
    )
    .join(' ');

/** The style of a `MotionView` that moves by itself, off the script thread. Made once, outside components. */
export function animationStyle({
  frames,
  animationDuration,
  animationTimingFunction,
  ...rest
}: AnimationOptions): ViewStyle {
  const steps = [frames]
    .flat()
    .map((keyframes) =>
      Object.fromEntries(
        Object.entries(keyframes).map(([at, { transform, ...step }]) => [
          at,
          transform ? { ...step, transform: cssTransform(transform as object[]) } : step,
        ]),
      ),
    );
  const style = {
    ...rest,
    // Painted once, then only moved.
    willChange: 'transform, opacity',
    animationKeyframes: steps,
    animationDuration: `${animationDuration}ms`,
    animationTimingFunction: [animationTimingFunction ?? 'ease'].flat().join(', '),
  };
  return StyleSheet.create({ style: style as ViewStyle }).style;
}
