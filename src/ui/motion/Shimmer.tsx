import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { alpha, MOTION, useColors } from '../../theme';
import { useReducedMotion } from '../useReducedMotion';
import { animationStyle } from './animationStyle';
import { infiniteLoop, SINE_IN_OUT } from './loop';
import { MotionView } from './MotionView';

const SWEEP_ANIMATION = animationStyle({
  frames: {
    from: { transform: [{ translateX: '-60%' }, { skewX: '-18deg' }] },
    to: { transform: [{ translateX: '160%' }, { skewX: '-18deg' }] },
  },
  animationDuration: MOTION.shimmer,
  animationTimingFunction: SINE_IN_OUT,
  ...infiniteLoop,
});

/** A placeholder with a moving highlight. */
export function Shimmer({
  style,
  color,
  highlight,
}: {
  style?: StyleProp<ViewStyle>;
  color?: string;
  highlight?: string;
}) {
  const { text } = useColors();
  const reducedMotion = useReducedMotion();
  return (
    <View style={[styles.box, { backgroundColor: color ?? alpha(text, 0.1) }, style]}>
      {!reducedMotion && (
        <MotionView
          style={[styles.band, { backgroundColor: highlight ?? alpha(text, 0.22) }, SWEEP_ANIMATION]}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  box: { borderRadius: 12, overflow: 'hidden' },
  band: { position: 'absolute', top: 0, bottom: 0, left: 0, width: '50%', opacity: 0.5 },
});
