import { StyleSheet, type ViewStyle } from 'react-native';
import type { Animation } from './animated';

const LENGTHS = ['translateX', 'translateY'];

/** Steps take no list of transforms, only its text. */
const written = (transform: object[]) =>
  transform
    .flatMap((one) => Object.entries(one))
    .map(
      ([name, value]) =>
        `${name}(${typeof value === 'number' && LENGTHS.includes(name) ? `${value}px` : value})`,
    )
    .join(' ');

/** The style of a `MotionView` that moves by itself, off the script thread. Made once, outside components. */
export function animated({
  frames,
  animationDuration,
  animationTimingFunction,
  ...rest
}: Animation): ViewStyle {
  const steps = [frames]
    .flat()
    .map((one) =>
      Object.fromEntries(
        Object.entries(one).map(([at, { transform, ...step }]) => [
          at,
          transform ? { ...step, transform: written(transform as object[]) } : step,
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
