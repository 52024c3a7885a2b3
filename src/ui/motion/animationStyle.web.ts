import { StyleSheet, type ViewStyle } from 'react-native';
import type { AnimationOptions } from './animationStyle';

const PIXEL_TRANSFORMS = ['translateX', 'translateY'];

/** Converts transforms to CSS, because React Native Web doesn't do this inside keyframes. */
const cssTransform = (transform: object[]) =>
  transform
    .flatMap((transformItem) => Object.entries(transformItem))
    .map(
      ([name, value]) =>
        `${name}(${typeof value === 'number' && PIXEL_TRANSFORMS.includes(name) ? `${value}px` : value})`,
    )
    .join(' ');

/**
 * Returns an animation style for a `MotionView`, which runs outside the JavaScript thread. Create it once,
 * outside components.
 */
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
    // Gives the element its own layer, which is painted once.
    willChange: 'transform, opacity',
    animationKeyframes: steps,
    animationDuration: `${animationDuration}ms`,
    animationTimingFunction: [animationTimingFunction ?? 'ease'].flat().join(', '),
  };
  return StyleSheet.create({ style: style as ViewStyle }).style;
}
