import { StyleSheet, View } from 'react-native';
import { useRoles } from '../../theme';
import { useReducedMotion } from '../useReducedMotion';
import { animated } from './animated';
import { endless, SINE_OUT } from './loop';
import { MotionView } from './MotionView';

const RIPPLE = animated({
  frames: [
    { from: { transform: [{ scale: 0.4 }] }, to: { transform: [{ scale: 1.4 }] } },
    { '0%': { opacity: 0.9 }, '37%': { opacity: 0.5 }, '100%': { opacity: 0 } },
  ],
  animationDuration: 700,
  animationTimingFunction: [SINE_OUT, 'linear'],
  ...endless,
});

/** A dot with a ring running out of it: something is being fetched. */
export function LiquidRefresh({ color: given, size = 26 }: { color?: string; size?: number }) {
  const { primary } = useRoles();
  const color = given ?? primary;
  const still = useReducedMotion();
  const dot = 0.3 * size;
  return (
    <View role="progressbar" aria-label="Loading" style={[styles.box, { width: size, height: size }]}>
      <View style={{ width: dot, height: dot, borderRadius: dot / 2, backgroundColor: color }} />
      <MotionView
        style={[
          StyleSheet.absoluteFill,
          { borderRadius: size / 2, borderWidth: 2, borderColor: color },
          !still && RIPPLE,
        ]}
      />
    </View>
  );
}

const styles = StyleSheet.create({ box: { alignItems: 'center', justifyContent: 'center' } });
