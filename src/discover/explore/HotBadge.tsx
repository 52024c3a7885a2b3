import { StyleSheet } from 'react-native';
import { useColors } from '../../theme';
import { animationStyle } from '../../ui/motion/animationStyle';
import { alternatingLoop } from '../../ui/motion/loop';
import { MotionView } from '../../ui/motion/MotionView';
import { Text } from '../../ui/Text';
import { useReducedMotion } from '../../ui/useReducedMotion';

const PULSE_ANIMATION = animationStyle({
  frames: { from: { transform: [{ scale: 1 }] }, to: { transform: [{ scale: 1.12 }] } },
  animationDuration: 700,
  ...alternatingLoop,
});

/** Badge for events with guests on site or many new RSVPs and vibes. */
export function HotBadge() {
  const colors = useColors();
  const reducedMotion = useReducedMotion();
  return (
    <MotionView
      role="img"
      aria-label="Turning up right now"
      style={[styles.badge, { backgroundColor: colors.dangerSolid }, !reducedMotion && PULSE_ANIMATION]}
    >
      <Text variant="over" color="#ffffff">
        🔥 HOT
      </Text>
    </MotionView>
  );
}

const styles = StyleSheet.create({
  badge: {
    minHeight: 20,
    justifyContent: 'center',
    paddingHorizontal: 6,
    borderRadius: 6,
  },
});
