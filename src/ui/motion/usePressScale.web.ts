import { useState } from 'react';
import type { ViewStyle } from 'react-native';
import { TRANSITION } from '../../theme';
import { useReducedMotion } from '../useReducedMotion';

const PRESSED_SCALE = 0.977;

/** Shrinks a large card while a control inside it is pressed. Apply `style` to a surrounding `MotionView`. */
export function usePressScale() {
  const reducedMotion = useReducedMotion();
  const [pressed, setPressed] = useState(false);
  const style = {
    transform: pressed && !reducedMotion ? [{ scale: PRESSED_SCALE }] : undefined,
    transitionProperty: 'transform',
    transitionDuration: '180ms',
    transitionTimingFunction: pressed ? 'ease-out' : TRANSITION.spring,
  } as ViewStyle;
  return { style, pressIn: () => setPressed(true), pressOut: () => setPressed(false) };
}
