import { StyleSheet, View } from 'react-native';
import { alpha } from '../../theme';
import { animated } from '../../ui/motion/animated';
import { endless, unhurried } from '../../ui/motion/loop';
import { MotionView } from '../../ui/motion/MotionView';
import { PressableScale } from '../../ui/PressableScale';
import { useReducedMotion } from '../../ui/useReducedMotion';

const PHASE = 800;
const AREA = 44;

const pulse = (growth: number) =>
  animated({
    frames: {
      '0%': { opacity: 0.4, transform: [{ scale: 1 }] },
      '50%': { opacity: 0.85, transform: [{ scale: growth }] },
      '100%': { opacity: 0.4, transform: [{ scale: 1 }] },
    },
    animationDuration: 2 * PHASE,
    animationTimingFunction: unhurried(PHASE),
    ...endless,
  });
const STOP = pulse(1.2);
const MEETING = pulse(1.4);

interface Props {
  /** Its middle; without one it stands where it is put. */
  x?: number;
  y?: number;
  color: string;
  size?: number;
  /** A meeting spot shines farther. */
  gold?: boolean;
  /** What a screen reader calls it, where it can be pressed. */
  label?: string;
  onPress?: () => void;
}

export function GlowDot({ x, y, color, size = 12, gold = false, label, onPress }: Props) {
  const still = useReducedMotion();
  const across = onPress ? AREA : 2 * size;
  const place = x !== undefined &&
    y !== undefined && [styles.placed, { left: x - across / 2, top: y - across / 2 }];
  const frame = [styles.frame, { width: across, height: across, borderRadius: across / 2 }, place];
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
          !still && (gold ? MEETING : STOP),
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
