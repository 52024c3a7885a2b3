import { Pressable, type ViewStyle } from 'react-native';
import { haptics } from '../device/haptics';
import { DURATION, TRANSITION } from '../theme';
import type { PressableScaleProps } from './PressableScale';
import { isMotionReduced } from './useReducedMotion.web';

export type { PressableScaleProps };

/** Hover changes the ground of a control, a press its size. */
const TRANSITION_STYLE = { transitionProperty: 'transform, background-color' } as ViewStyle;
const PRESS_TRANSITION = { transitionDuration: `${DURATION.fast}ms`, transitionTimingFunction: 'ease-out' };
const RELEASE_TRANSITION = {
  transitionDuration: `${DURATION.base}ms`,
  transitionTimingFunction: TRANSITION.spring,
};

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
  const isBusy = !!state?.busy && !!rest.disabled;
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
      disabled={rest.disabled && !isBusy}
      onPress={(event) => {
        if (isBusy) return;
        if (haptic) haptics[haptic]?.();
        onPress?.(event);
      }}
      style={({ pressed }) => [
        style,
        TRANSITION_STYLE,
        (pressed ? PRESS_TRANSITION : RELEASE_TRANSITION) as ViewStyle,
        // Whatever has a scale, 1 too, is drawn apart: dozens of buttons on each card, anew with every frame of a scroll.
        pressed && !isMotionReduced() && { transform: [{ scale: scaleTo }] },
      ]}
    />
  );
}
