import { Pressable, type ViewStyle } from 'react-native';
import { haptics } from '../device/haptics';
import { DURATION, TRANSITION } from '../theme';
import type { PressableScaleProps } from './PressableScale';
import { isMotionReduced } from './useReducedMotion.web';

export type { PressableScaleProps };

/** Hover changes the ground of a control, a press its size. */
const MOVING = { transitionProperty: 'transform, background-color' } as ViewStyle;
const DOWN = { transitionDuration: `${DURATION.fast}ms`, transitionTimingFunction: 'ease-out' };
const UP = { transitionDuration: `${DURATION.base}ms`, transitionTimingFunction: TRANSITION.spring };

/** A pressable area that gives way under the finger. */
export function PressableScale({
  scaleTo = 0.95,
  haptic = 'light',
  style,
  onPress,
  ...rest
}: PressableScaleProps) {
  const state = rest.accessibilityState;
  const role = rest.role ?? rest.accessibilityRole ?? 'button';
  // What a browser disables loses the keyboard: a busy control keeps it, and takes no press.
  const waits = !!state?.busy && !!rest.disabled;
  return (
    <Pressable
      accessibilityRole="button"
      // Browsers know the state by these names alone.
      aria-checked={state?.checked}
      aria-selected={role === 'tab' ? state?.selected : undefined}
      aria-pressed={role === 'button' && state?.expanded === undefined ? state?.selected : undefined}
      aria-expanded={state?.expanded}
      aria-busy={state?.busy}
      {...rest}
      disabled={rest.disabled && !waits}
      onPress={(event) => {
        if (waits) return;
        if (haptic) haptics[haptic]?.();
        onPress?.(event);
      }}
      style={({ pressed }) => [
        style,
        MOVING,
        (pressed ? DOWN : UP) as ViewStyle,
        // Whatever has a scale, 1 too, is drawn apart: dozens of buttons on each card, anew with every frame of a scroll.
        pressed && !isMotionReduced() && { transform: [{ scale: scaleTo }] },
      ]}
    />
  );
}
