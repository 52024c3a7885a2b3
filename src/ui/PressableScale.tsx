/*
 * Wraps React Native's `Pressable` so that a shared value drives its scale: pressing in springs it
 * to `scaleTo`, letting go springs it back to 1. The caller's press handlers still run, each after
 * the animation or haptic feedback has been started.
 */
import type { ReactNode, Ref } from 'react';
import {
  type GestureResponderEvent,
  Pressable,
  type PressableProps,
  type StyleProp,
  type ViewInstance,
  type ViewStyle,
} from 'react-native';
import Animated, { useAnimatedStyle, useSharedValue, withSpring } from 'react-native-reanimated';
import { haptics } from '../device/haptics';
import { MOTION, spring } from '../theme';
import { useReducedMotion } from './useReducedMotion';

/**
 * Created once, outside the component: a new component type on each render would make React
 * remount the button.
 */
const AnimatedPressable = Animated.createAnimatedComponent(Pressable);
const PRESS_SPRING = spring(MOTION.spring);
const RELEASE_SPRING = spring(MOTION.bounce);

export type PressableScaleProps = Omit<PressableProps, 'style' | 'children' | 'onPress'> & {
  ref?: Ref<ViewInstance>;
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
  onPress?: ((event: GestureResponderEvent) => void) | null;
  scaleTo?: number;
  /** Haptic feedback of a press; an empty string disables it. */
  haptic?: keyof typeof haptics | '';
};

/** A pressable that shrinks while pressed. */
export function PressableScale({
  scaleTo = 0.95,
  haptic = 'light',
  disabled,
  style,
  onPress,
  onPressIn,
  onPressOut,
  ...rest
}: PressableScaleProps) {
  // Undefined means the button is no toggle and its accessibility state passes through unchanged;
  // false still counts as a state and sets `selected` to false.
  const isPressed = rest['aria-pressed' as keyof typeof rest] as boolean | undefined;
  const isMotionReduced = useReducedMotion();
  const scale = useSharedValue(1);
  // Comes last in the style array, so it replaces a `transform` in the caller's style.
  const scaled = useAnimatedStyle(() => ({ transform: [{ scale: scale.get() }] }));
  return (
    <AnimatedPressable
      accessibilityRole="button"
      {...rest}
      // Native accessibility has no "pressed" state, so use "selected".
      accessibilityState={
        isPressed === undefined
          ? rest.accessibilityState
          : { ...rest.accessibilityState, selected: isPressed }
      }
      disabled={disabled}
      onPressIn={(event) => {
        // With reduced motion the scale isn't touched, but the caller's handler must still run.
        if (!isMotionReduced) scale.set(withSpring(scaleTo, PRESS_SPRING));
        onPressIn?.(event);
      }}
      onPressOut={(event) => {
        if (!isMotionReduced) scale.set(withSpring(1, RELEASE_SPRING));
        onPressOut?.(event);
      }}
      onPress={(event) => {
        // The empty string is falsy and skips the feedback, not the press.
        if (haptic) haptics[haptic]?.();
        onPress?.(event);
      }}
      style={[style, scaled]}
    />
  );
}
