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

const AnimatedPressable = Animated.createAnimatedComponent(Pressable);
const DOWN = spring(MOTION.spring);
const UP = spring(MOTION.bounce);

export type PressableScaleProps = Omit<PressableProps, 'style' | 'children' | 'onPress'> & {
  ref?: Ref<ViewInstance>;
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
  onPress?: ((event: GestureResponderEvent) => void) | null;
  scaleTo?: number;
  /** The feedback of a press; an empty text gives none. */
  haptic?: keyof typeof haptics | '';
};

/** A pressable area that gives way under the finger. */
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
  const isOn = rest['aria-pressed' as keyof typeof rest] as boolean | undefined;
  const still = useReducedMotion();
  const scale = useSharedValue(1);
  const scaled = useAnimatedStyle(() => ({ transform: [{ scale: scale.get() }] }));
  return (
    <AnimatedPressable
      accessibilityRole="button"
      {...rest}
      // Phones know no pressed buttons, but chosen ones.
      accessibilityState={
        isOn === undefined ? rest.accessibilityState : { ...rest.accessibilityState, selected: isOn }
      }
      disabled={disabled}
      onPressIn={(event) => {
        if (!still) scale.set(withSpring(scaleTo, DOWN));
        onPressIn?.(event);
      }}
      onPressOut={(event) => {
        if (!still) scale.set(withSpring(1, UP));
        onPressOut?.(event);
      }}
      onPress={(event) => {
        if (haptic) haptics[haptic]?.();
        onPress?.(event);
      }}
      style={[style, scaled]}
    />
  );
}
