import { StyleSheet, View } from 'react-native';
import { alpha } from '../../theme';
import { animationStyle } from '../../ui/motion/animationStyle';
import { infiniteLoop, lowFrameRateEasing } from '../../ui/motion/loop';
import { MotionView } from '../../ui/motion/MotionView';
import { PressableScale } from '../../ui/PressableScale';
import { useReducedMotion } from '../../ui/useReducedMotion';

const PULSE_PHASE_MS = 800;
const TOUCH_SIZE = 44;

const pulseAnimation = (growth: number) =>
  animationStyle({
    frames: {
      '0%': { opacity: 0.4, transform: [{ scale: 1 }] },
      '50%': { opacity: 0.85, transform: [{ scale: growth }] },
      '100%': { opacity: 0.4, transform: [{ scale: 1 }] },
    },
    animationDuration: 2 * PULSE_PHASE_MS,
    animationTimingFunction: lowFrameRateEasing(PULSE_PHASE_MS),
    ...infiniteLoop,
  });
const STOP_PULSE = pulseAnimation(1.2);
const CROSSING_PULSE = pulseAnimation(1.4);

interface Props {
  /** Horizontal centre of the dot; without coordinates the dot follows the layout. */
  x?: number;
  /** Vertical centre of the dot. */
  y?: number;
  color: string;
  size?: number;
  /** Larger glow for a crossing. */
  gold?: boolean;
  /** Accessibility label, if the dot is pressable. */
  label?: string;
  onPress?: () => void;
}

export function GlowDot({ x, y, color, size = 12, gold = false, label, onPress }: Props) {
  const reducedMotion = useReducedMotion();
  const diameter = onPress ? TOUCH_SIZE : 2 * size;
  const position = x !== undefined &&
    y !== undefined && [styles.placed, { left: x - diameter / 2, top: y - diameter / 2 }];
  const frame = [styles.frame, { width: diameter, height: diameter, borderRadius: diameter / 2 }, position];
  const light = (
    <>
      <MotionView
        style={[
          {
            width: 2 * size,
            height: 2 * size,
            borderRadius: size,
            borderWidth: 1.5,
            borderColor: color,
            backgroundColor: alpha(color, gold ? 0.45 : 0.3),
            opacity: 0.7,
          },
          !reducedMotion && (gold ? CROSSING_PULSE : STOP_PULSE),
        ]}
      />
      <View
        style={[styles.placed, { width: size, height: size, borderRadius: size / 2, backgroundColor: color }]}
      />
    </>
  );
  return onPress ? (
    <PressableScale accessibilityLabel={label} onPress={onPress} style={[frame, styles.above]}>
      {light}
    </PressableScale>
  ) : (
    <View style={[frame, styles.untouched]}>{light}</View>
  );
}

const styles = StyleSheet.create({
  frame: { alignItems: 'center', justifyContent: 'center' },
  placed: { position: 'absolute' },
  above: { zIndex: 1 },
  untouched: { pointerEvents: 'none' },
});
