/*
 * Shows a bubble with three pulsing dots while someone is typing. The animations are created once
 * when the module loads and shared by all bubbles; with reduced motion they are left out and the
 * dots stand still.
 */
import { StyleSheet, View } from 'react-native';
import { useColors } from '../../../theme';
import { animationStyle } from '../../../ui/motion/animationStyle';
import { infiniteLoop } from '../../../ui/motion/loop';
import { MotionView } from '../../../ui/motion/MotionView';
import { useReducedMotion } from '../../../ui/useReducedMotion';
import { bubbleStyles } from '../message/bubbleStyles';

/** Each dot starts later than the previous one. */
const DOT_ANIMATIONS = [0, 1, 2].map((at) => {
  // The dots start at 0, 15 and 30 percent. The third stays dim until 30, is brightest at 60 and
  // dim again at 90. A start above 40 would push the last frame past 100.
  const startPercent = at * 15;
  return animationStyle({
    frames: {
      from: { opacity: 0.3 },
      ...(startPercent > 0 && { [`${startPercent}%`]: { opacity: 0.3 } }),
      [`${startPercent + 30}%`]: { opacity: 1 },
      [`${startPercent + 60}%`]: { opacity: 0.3 },
      to: { opacity: 0.3 },
    },
    animationDuration: 950,
    ...infiniteLoop,
  });
});

export function TypingDots({ name }: { name: string }) {
  const colors = useColors();
  const reducedMotion = useReducedMotion();
  return (
    <View
      role="status"
      aria-label={`${name} is typing`}
      style={[bubbleStyles.bubble, bubbleStyles.theirs, styles.bubble, { backgroundColor: colors.fill }]}
    >
      {DOT_ANIMATIONS.map((motion, index) => (
        <MotionView
          key={index}
          style={[styles.dot, { backgroundColor: colors.primaryInk }, !reducedMotion && motion]}
        />
      ))}
    </View>
  );
}

/**
 * Listed after the shared bubble styles, so these paddings win.
 */
const styles = StyleSheet.create({
  bubble: { flexDirection: 'row', gap: 5, paddingHorizontal: 14, paddingVertical: 13 },
  dot: { width: 7, height: 7, borderRadius: 4 },
});
