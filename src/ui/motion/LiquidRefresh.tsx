import { StyleSheet, View } from 'react-native';
import { useColors } from '../../theme';
import { useReducedMotion } from '../useReducedMotion';
import { animationStyle } from './animationStyle';
import { infiniteLoop, SINE_OUT } from './loop';
import { MotionView } from './MotionView';

const RIPPLE_ANIMATION = animationStyle({
  frames: [
    { from: { transform: [{ scale: 0.4 }] }, to: { transform: [{ scale: 1.4 }] } },
    { '0%': { opacity: 0.9 }, '37%': { opacity: 0.5 }, '100%': { opacity: 0 } },
  ],
  animationDuration: 700,
  animationTimingFunction: [SINE_OUT, 'linear'],
  ...infiniteLoop,
});

/** A loading indicator: a dot with an expanding ring. */
export function LiquidRefresh({ color: customColor, size = 26 }: { color?: string; size?: number }) {
  const { primary } = useColors();
  const color = customColor ?? primary;
  const reducedMotion = useReducedMotion();
  const dot = 0.3 * size;
  return (
    <View role="progressbar" aria-label="Loading" style={[styles.box, { width: size, height: size }]}>
      <View style={{ width: dot, height: dot, borderRadius: dot / 2, backgroundColor: color }} />
      <MotionView
        style={[
          StyleSheet.absoluteFill,
          { borderRadius: size / 2, borderWidth: 2, borderColor: color },
          !reducedMotion && RIPPLE_ANIMATION,
        ]}
      />
    </View>
  );
}

const styles = StyleSheet.create({ box: { alignItems: 'center', justifyContent: 'center' } });
