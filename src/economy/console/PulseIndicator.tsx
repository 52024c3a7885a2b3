/*
 * Draws a small round dot in the given colour whose opacity swings between 0.2 and 0.8.
 */
import { StyleSheet } from 'react-native';
import { animationStyle } from '../../ui/motion/animationStyle';
import { alternatingLoop } from '../../ui/motion/loop';
import { MotionView } from '../../ui/motion/MotionView';
import { useReducedMotion } from '../../ui/useReducedMotion';

const PULSE_ANIMATION = animationStyle({
  frames: { from: { opacity: 0.2 }, to: { opacity: 0.8 } },
  animationDuration: 1000,
  ...alternatingLoop,
});

/** Blinks while a simulation is running. */
export function PulseIndicator({ color }: { color: string }) {
  const reducedMotion = useReducedMotion();
  // With reduced motion the animation is left out and the dot stays fully opaque, so it still
  // shows that something is running.
  return <MotionView style={[styles.dot, { backgroundColor: color }, !reducedMotion && PULSE_ANIMATION]} />;
}

const styles = StyleSheet.create({ dot: { width: 10, height: 10, borderRadius: 5 } });
