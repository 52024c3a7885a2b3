import { StyleSheet, View } from 'react-native';
import { animationStyle } from '../ui/motion/animationStyle';
import { alternatingLoop, SINE_IN_OUT } from '../ui/motion/loop';
import { MotionView } from '../ui/motion/MotionView';
import { useReducedMotion } from '../ui/useReducedMotion';

const GLOW_ANIMATION = animationStyle({
  frames: {
    from: { opacity: 0.8, transform: [{ scale: 1 }] },
    to: { opacity: 0, transform: [{ scale: 1.6 }] },
  },
  animationDuration: 700,
  ...alternatingLoop,
  animationTimingFunction: SINE_IN_OUT,
});

/** Pulsing dot for live content. */
export function PulseDot({ color }: { color: string }) {
  const reducedMotion = useReducedMotion();
  return (
    <View aria-hidden style={styles.frame}>
      <MotionView
        style={[styles.dot, styles.halo, { backgroundColor: color }, !reducedMotion && GLOW_ANIMATION]}
      />
      <View style={[styles.dot, { backgroundColor: color }]} />
    </View>
  );
}

const styles = StyleSheet.create({
  frame: { width: 18, height: 18, alignItems: 'center', justifyContent: 'center' },
  dot: { width: 10, height: 10, borderRadius: 5 },
  halo: { position: 'absolute', opacity: 0.4 },
});
