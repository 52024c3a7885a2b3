import { StyleSheet, View } from 'react-native';
import { useRoles } from '../../../theme';
import { animated } from '../../../ui/motion/animated';
import { endless } from '../../../ui/motion/loop';
import { MotionView } from '../../../ui/motion/MotionView';
import { useReducedMotion } from '../../../ui/useReducedMotion';
import { bubbleStyles } from '../message/bubbleStyles';

/** One after the other, in one rhythm. */
const DOTS = [0, 1, 2].map((at) => {
  const begin = at * 15;
  return animated({
    frames: {
      from: { opacity: 0.3 },
      ...(begin > 0 && { [`${begin}%`]: { opacity: 0.3 } }),
      [`${begin + 30}%`]: { opacity: 1 },
      [`${begin + 60}%`]: { opacity: 0.3 },
      to: { opacity: 0.3 },
    },
    animationDuration: 950,
    ...endless,
  });
});

/** The partner is writing. */
export function TypingDots({ name }: { name: string }) {
  const roles = useRoles();
  const still = useReducedMotion();
  return (
    <View
      role="status"
      aria-label={`${name} is typing`}
      style={[bubbleStyles.bubble, bubbleStyles.theirs, styles.bubble, { backgroundColor: roles.fill }]}
    >
      {DOTS.map((motion, at) => (
        <MotionView key={at} style={[styles.dot, { backgroundColor: roles.primaryInk }, !still && motion]} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  bubble: { flexDirection: 'row', gap: 5, paddingHorizontal: 14, paddingVertical: 13 },
  dot: { width: 7, height: 7, borderRadius: 4 },
});
