/*
 * Turns an optional trust score into one of two read-only displays: a compact line, or a card with
 * a bar and a list of perks. The exported component normalises the score and looks up its tier
 * once, then hands both to the chosen variant, so that number, tier name and colours agree. Both
 * variants derive their ink from the tier's colour through the theme. The card also passes the
 * score on to a bar whose width is that score in per cent.
 */
import { StyleSheet, View } from 'react-native';
import { getTier, type IntegrityTier, toIntegrityScore } from '../../data/progress/integrity';
import { alpha, RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { animationStyle } from '../../ui/motion/animationStyle';
import { alternatingLoop } from '../../ui/motion/loop';
import { MotionView } from '../../ui/motion/MotionView';
import { useGrowStyle } from '../../ui/motion/useGrowStyle';
import { Text } from '../../ui/Text';
import { useReducedMotion } from '../../ui/useReducedMotion';
import { SettingsPanel } from '../SettingsPanel';

/**
 * One pass between the two opacities takes 900 ms. The style is built once at module level, so
 * renders share it. The loop settings are spread last, so their keys would win over equal ones
 * above.
 */
const PULSE_ANIMATION = animationStyle({
  frames: { from: { opacity: 0.3 }, to: { opacity: 1 } },
  animationDuration: 900,
  ...alternatingLoop,
});

interface SocialIntegrityBadgeProps {
  score?: number | null;
  size?: 'small' | 'large';
  /** Small version: adds the name of the tier. */
  showLabel?: boolean;
}

/** Trust score of a person, as a line or as a card with its benefits. */
export function SocialIntegrityBadge({ score, size = 'small', showLabel = true }: SocialIntegrityBadgeProps) {
  // The tier has to come from the normalised score and not from the prop, which may be null or
  // missing: the number on screen must be the one that the tier was chosen for.
  const displayedScore = toIntegrityScore(score);
  const tier = getTier(displayedScore);
  return size === 'large' ? (
    <LargeBadge tier={tier} score={displayedScore} />
  ) : (
    <SmallBadge tier={tier} score={displayedScore} showLabel={showLabel} />
  );
}

interface IntegrityDisplayProps {
  tier: IntegrityTier;
  /**
   * Already normalised by the parent; the variants show it as it stands.
   */
  score: number;
}

function SmallBadge({ tier, score, showLabel }: IntegrityDisplayProps & { showLabel: boolean }) {
  const colors = useColors();
  const ink = colors.softInk(tier.color);
  return (
    <View role="img" aria-label={`Social integrity ${score}, ${tier.name}`} style={styles.line}>
      <Icon name="shield" size={14} color={ink} />
      <View
        style={[
          styles.pill,
          { backgroundColor: colors.soft(tier.color), borderColor: alpha(tier.color, 0.4) },
        ]}
      >
        <Text variant="small" color={ink}>
          {score}
        </Text>
      </View>
      {showLabel && (
        <Text variant="label" color={ink}>
          {tier.name}
        </Text>
      )}
    </View>
  );
}

function LargeBadge({ tier, score }: IntegrityDisplayProps) {
  const colors = useColors();
  // Affects only the pulse: with reduced motion the ring of a glowing tier is still drawn, but
  // stands still.
  const reducedMotion = useReducedMotion();
  const ink = colors.softInk(tier.color);
  // A glowing tier gets its full colour as border, the others the same colour at 0.3 alpha. The
  // panel receives it as borderTopColor too, because a top colour in the panel's own style would
  // otherwise win over borderColor.
  const border = tier.glow ? tier.color : alpha(tier.color, 0.3);
  return (
    <SettingsPanel style={{ borderColor: border, borderTopColor: border }}>
      <View style={styles.head}>
        <View style={tier.glow && styles.shield}>
          {tier.glow && (
            <MotionView
              style={[styles.ring, { borderColor: tier.color }, !reducedMotion && PULSE_ANIMATION]}
            />
          )}
          <Icon name="shield" size={22} color={ink} />
        </View>
        <View style={styles.words}>
          <Text variant="cardTitle" color={ink}>
            {tier.name}
          </Text>
          <Text variant="caption">Social Integrity Score</Text>
        </View>
        <View style={[styles.bubble, { backgroundColor: colors.soft(tier.color) }]}>
          <Text variant="title" color={ink} accessibilityRole="text">
            {score}
          </Text>
          <Text variant="small" color={ink}>
            /100
          </Text>
        </View>
      </View>
      <ScoreBar score={score} color={tier.color} />
      <Text variant="over" style={styles.group}>
        Perks
      </Text>
      {tier.perks.map((perk) => (
        <View key={perk} style={styles.perk}>
          <Icon name="check" size={16} color={ink} />
          <Text variant="cardBody" style={styles.words}>
            {perk}
          </Text>
        </View>
      ))}
    </SettingsPanel>
  );
}

/**
 * Expects a score from 0 to 100, since it goes straight into the width: 73 fills 73% of the track.
 * The bar is hidden from screen readers, as the card already has the number as text.
 */
function ScoreBar({ score, color }: { score: number; color: string }) {
  const colors = useColors();
  // Placed last in the style array of the fill, so where both set the same key, the growth style
  // wins over the fixed one.
  const growth = useGrowStyle('along');
  return (
    <View aria-hidden style={styles.scale}>
      <View style={[styles.track, { backgroundColor: colors.fillStrong }]}>
        <MotionView style={[styles.fill, { width: `${score}%`, backgroundColor: color }, growth]} />
      </View>
      <View style={styles.marks}>
        {[0, 50, 100].map((mark) => (
          <Text key={mark} variant="small">
            {mark}
          </Text>
        ))}
      </View>
    </View>
  );
}

/**
 * The ring lies absolutely over the 44-point shield box, so it takes no room and the icon stays
 * centred. Its radius of 22 is half the box, which makes it a circle; change both together.
 */
const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', alignSelf: 'flex-start', gap: 6 },
  pill: { borderRadius: 10, borderWidth: 1, paddingHorizontal: SPACING.sm, paddingVertical: 1 },
  head: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  shield: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  ring: { position: 'absolute', top: 0, bottom: 0, left: 0, right: 0, borderRadius: 22, borderWidth: 2 },
  words: { flex: 1, minWidth: 0 },
  bubble: {
    flexDirection: 'row',
    alignItems: 'baseline',
    paddingHorizontal: ROW_GAP,
    paddingVertical: 6,
    borderRadius: RADIUS.input,
  },
  scale: { gap: SPACING.xs, marginTop: SPACING.xs },
  track: { height: 6, borderRadius: 3, overflow: 'hidden' },
  fill: { height: 6, borderRadius: 3 },
  marks: { flexDirection: 'row', justifyContent: 'space-between' },
  group: { marginTop: SPACING.xs },
  perk: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
});
