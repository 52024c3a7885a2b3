/*
 * Draws an emoji over a round halo in the colour of the reaction's theme. Both layers pulse with
 * the same 850 ms timing: the halo grows and fades out while the emoji swells slightly. The two
 * animations are built once when the module loads and shared by all badges.
 */
import { StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { alpha } from '../../theme';
import { animationStyle } from '../motion/animationStyle';
import { alternatingLoop } from '../motion/loop';
import { MotionView } from '../motion/MotionView';
import { useReducedMotion } from '../useReducedMotion';
import { themeForReaction } from './themeForReaction';

const pulseAnimation = (from: ViewStyle, to: ViewStyle) =>
  animationStyle({ frames: { from, to }, animationDuration: 850, ...alternatingLoop });

const HALO_ANIMATION = pulseAnimation(
  { opacity: 0.5, transform: [{ scale: 0.85 }] },
  { opacity: 0, transform: [{ scale: 1.5 }] },
);
const EMOJI_ANIMATION = pulseAnimation({ transform: [{ scale: 1 }] }, { transform: [{ scale: 1.16 }] });

/** The emoji of a reaction, pulsing over a halo in its colour. */
export function ReactedBadge({
  emoji,
  reactionKey,
  size = 19,
}: {
  emoji: string;
  reactionKey?: string | null;
  size?: number;
}) {
  // A badge without a reaction key stays still, just as with reduced motion; its halo then rests
  // at the opacity of 0.5 from the styles. The hook stands first in the expression so that it runs
  // on every render.
  const reducedMotion = useReducedMotion() || !reactionKey;
  const { ring } = themeForReaction(reactionKey);
  // With the default size of 19 the halo is 25 wide and the box 27. The halo is positioned
  // absolutely, so its growth doesn't move the layout around it.
  const halo = size + 6;
  return (
    <View style={[styles.box, { width: size + 8, height: size + 8 }]}>
      <MotionView
        style={[
          styles.halo,
          {
            width: halo,
            height: halo,
            borderRadius: halo / 2,
            backgroundColor: ring,
            boxShadow: `0px 0px 8px ${alpha(ring, 0.8)}`,
          },
          !reducedMotion && HALO_ANIMATION,
        ]}
      />
      <MotionView style={!reducedMotion && EMOJI_ANIMATION}>
        <Text allowFontScaling={false} style={{ fontSize: size }}>
          {emoji}
        </Text>
      </MotionView>
    </View>
  );
}

const styles = StyleSheet.create({
  box: { alignItems: 'center', justifyContent: 'center' },
  halo: { position: 'absolute', opacity: 0.5 },
});
