import { Pressable, type ViewStyle } from 'react-native';
import { haptics } from '../device/haptics';
import { DURATION, TRANSITION } from '../theme';
import type { PressableScaleProps } from './PressableScale';
import { isMotionReduced } from './useReducedMotion.web';

export type { PressableScaleProps };

/** Animates the background on hover and the scale on press. */
const TRANSITION_STYLE = { transitionProperty: 'transform, background-color' } as ViewStyle;
const PRESS_TRANSITION = { transitionDuration: `${DURATION.fast}ms`, transitionTimingFunction: 'ease-out' };
const RELEASE_TRANSITION = {
  transitionDuration: `${DURATION.base}ms`,
  transitionTimingFunction: TRANSITION.spring,
};

/** A pressable that shrinks while pressed. */
export function PressableScale({
  scaleTo = 0.95,
  haptic = 'light',
  style,
  onPress,
  ...rest
}: PressableScaleProps) {
  const state = rest.accessibilityState;
  const role = rest.role ?? rest.accessibilityRole ?? 'button';
  // Disabling a focused element removes the focus. A busy button therefore stays enabled and ignores presses.
  const isBusy = !!state?.busy && !!rest.disabled;
  return (
    <Pressable
      accessibilityRole="button"
      // React Native Web ignores `accessibilityState`, so pass the ARIA attributes.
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
        // Even `scale(1)` creates a compositing layer: with dozens of buttons per card, that slowed down
        // every scroll frame.
        pressed && !isMotionReduced() && { transform: [{ scale: scaleTo }] },
      ]}
    />
  );
}
