import { useAnimatedStyle, useSharedValue, withSpring } from 'react-native-reanimated';
import { spring } from '../../theme';
import { useReducedMotion } from '../useReducedMotion';

const PRESS_SPRING = spring({ tension: 500, friction: 30 });
const RELEASE_SPRING = spring({ tension: 500, friction: 20 });

const PRESSED_SCALE = 0.977;

/** Shrinks a large card while a control inside it is pressed. Apply `style` to a surrounding `MotionView`. */
export function usePressScale() {
  const reducedMotion = useReducedMotion();
  const scale = useSharedValue(1);
  const style = useAnimatedStyle(() => ({ transform: [{ scale: scale.get() }] }));
  return {
    style,
    pressIn: () => {
      if (!reducedMotion) scale.set(withSpring(PRESSED_SCALE, PRESS_SPRING));
    },
    pressOut: () => scale.set(withSpring(1, RELEASE_SPRING)),
  };
}
