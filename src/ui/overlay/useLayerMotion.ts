/*
 * Animates a layer with Reanimated shared values: an effect on `open` starts the animations, and
 * two animated styles read the values for the backdrop and the body. Bottom layers slide
 * vertically, full and panel layers slide sideways, and the other kinds grow slightly as they fade
 * in. With reduced motion the fade is all that runs. The caller feeds a gesture through `dragged`,
 * which is added to the vertical offset.
 */
import { useEffect } from 'react';
import {
  Easing,
  ReduceMotion,
  useAnimatedStyle,
  useSharedValue,
  withSpring,
  withTiming,
} from 'react-native-reanimated';
import { DURATION, spring } from '../../theme';
import { useReducedMotion } from '../useReducedMotion';
import type { SheetKind } from './Sheet';

const ENTER_SPRING = spring({ tension: 70, friction: 12 });
/**
 * Reanimated follows the system's reduced motion setting by default and would jump to the end
 * value; `Never` keeps the fade running.
 */
const fadeTiming = (duration: number) => ({ duration, reduceMotion: ReduceMotion.Never });

/** Returns the entry and exit animation of a layer. `dragged` is the offset of a drag gesture. */
export function useLayerMotion(kind: SheetKind | 'card', open: boolean, height: number, width: number) {
  const reducedMotion = useReducedMotion();
  // Zero means that the layer doesn't slide, which also selects the scale from 0.96 to 1 below.
  const distance = kind === 'bottom' ? 300 : kind === 'full' || kind === 'panel' ? width : 0;
  const opacity = useSharedValue(0);
  const offset = useSharedValue(reducedMotion ? 0 : distance);
  const scale = useSharedValue(distance || reducedMotion ? 1 : 0.96);
  const dragged = useSharedValue(0);

  useEffect(() => {
    const exitTiming = { duration: DURATION.base, easing: Easing.in(Easing.quad) };
    opacity.set(withTiming(open ? 1 : 0, fadeTiming(reducedMotion ? DURATION.fast : DURATION.base)));
    if (reducedMotion) return;
    if (open) {
      scale.set(withTiming(1, { duration: DURATION.base, easing: Easing.out(Easing.quad) }));
      offset.set(
        kind === 'bottom'
          ? withSpring(0, ENTER_SPRING)
          : withTiming(0, { duration: DURATION.slow, easing: Easing.out(Easing.cubic) }),
      );
    } else if (distance) {
      // A bottom layer enters from 300 but leaves by `height`: with a height of 700 it moves from
      // 0 to 700.
      offset.set(withTiming(kind === 'bottom' ? height : distance, exitTiming));
    } else {
      scale.set(withTiming(0.96, exitTiming));
    }
  }, [open]);

  const isHorizontal = kind === 'full' || kind === 'panel';
  const backdrop = useAnimatedStyle(() => ({ opacity: opacity.get() }));
  const body = useAnimatedStyle(() => ({
    opacity: isHorizontal && !reducedMotion ? 1 : opacity.get(),
    transform: isHorizontal
      ? [{ translateX: offset.get() }]
      : [{ translateY: offset.get() + dragged.get() }, { scale: scale.get() }],
  }));
  return { backdrop, body, dragged };
}
