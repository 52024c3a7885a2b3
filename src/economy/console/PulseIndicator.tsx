import { StyleSheet } from 'react-native';
import { animated } from '../../ui/motion/animated';
import { swinging } from '../../ui/motion/loop';
import { MotionView } from '../../ui/motion/MotionView';
import { useReducedMotion } from '../../ui/useReducedMotion';

const PULSE = animated({
  frames: { from: { opacity: 0.2 }, to: { opacity: 0.8 } },
  animationDuration: 1000,
  ...swinging,
});

/** Something is being worked out. */
export function PulseIndicator({ color }: { color: string }) {
  const still = useReducedMotion();
  return <MotionView style={[styles.dot, { backgroundColor: color }, !still && PULSE]} />;
}

const styles = StyleSheet.create({ dot: { width: 10, height: 10, borderRadius: 5 } });
