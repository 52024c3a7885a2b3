import { StyleSheet, View } from 'react-native';
import Animated, { css, cubicBezier } from 'react-native-reanimated';
import { useRoles } from '../../theme';
import { useReducedMotion } from '../useReducedMotion';
import { endless } from './loop';

const RIPPLE = {
  animationName: [
    css.keyframes({ from: { transform: [{ scale: 0.4 }] }, to: { transform: [{ scale: 1.4 }] } }),
    css.keyframes({ '0%': { opacity: 0.9 }, '37%': { opacity: 0.5 }, '100%': { opacity: 0 } }),
  ],
  animationDuration: 700,
  animationTimingFunction: [cubicBezier(0.5, 1, 0.89, 1), 'linear' as const],
  ...endless,
};

/** A dot with a ring running out of it: something is being fetched. */
export function LiquidRefresh({ color: given, size = 26 }: { color?: string; size?: number }) {
  const { primary } = useRoles();
  const color = given ?? primary;
  const still = useReducedMotion();
  const dot = 0.3 * size;
  return (
    <View role="progressbar" aria-label="Loading" style={[styles.box, { width: size, height: size }]}>
      <View style={{ width: dot, height: dot, borderRadius: dot / 2, backgroundColor: color }} />
      <Animated.View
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
