import { StyleSheet } from 'react-native';
import { useRoles } from '../../theme';
import { animated } from '../../ui/motion/animated';
import { swinging } from '../../ui/motion/loop';
import { MotionView } from '../../ui/motion/MotionView';
import { Text } from '../../ui/Text';
import { useReducedMotion } from '../../ui/useReducedMotion';

const PULSE = animated({
  frames: { from: { transform: [{ scale: 1 }] }, to: { transform: [{ scale: 1.12 }] } },
  animationDuration: 700,
  ...swinging,
});

/** Beside a tile's start label: people are turning up there at this moment. */
export function HotBadge() {
  const roles = useRoles();
  const still = useReducedMotion();
  return (
    <MotionView
      role="img"
      aria-label="Turning up right now"
      style={[styles.badge, { backgroundColor: roles.dangerSolid }, !still && PULSE]}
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
