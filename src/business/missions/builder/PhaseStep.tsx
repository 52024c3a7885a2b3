/*
 * Renders the event phases as a list of checkbox cards. The selection lives in the parent's
 * `phases` array: a press computes a new array and passes it to `onChange`, and the cards redraw
 * from the prop that comes back. An empty selection is allowed and brings up a hint below the
 * cards.
 */
import { StyleSheet, View } from 'react-native';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../../theme';
import { Icon } from '../../../ui/Icon';
import { PressableScale } from '../../../ui/PressableScale';
import { Text } from '../../../ui/Text';
import { IconTile } from '../../hub/IconTile';

/**
 * The keys are the values that `toMissionRow` stores as `event_phases` and that the templates list
 * in `phases`. If a key were renamed here alone, missions stored with the old one would show that
 * card as unchecked. A null color stands for the theme's primary color, which is known only while
 * rendering.
 */
const PHASE_OPTIONS = [
  {
    key: 'pre_event',
    label: 'PRE-YOLV',
    icon: 'clock',
    color: '#8b5cf6',
    desc: 'Reach Ravazu who Vibed or Scouted a Yolv. Target: Transport, outfits, accommodation, hype content, dining reservations.',
  },
  {
    key: 'during_event',
    label: 'IN THE YOLV',
    icon: 'zap',
    color: null,
    desc: 'Reach Ravazu who Touched Down at a Yolv. Target: Food & drinks, merch, shot booths, Summit upgrades, next Yolv teaser.',
  },
  {
    key: 'post_event',
    label: 'POST-YOLV',
    icon: 'star',
    color: '#10b981',
    desc: 'Reach Ravazu after the Yolv ends. Target: Shots, reviews, highlight reels, next Yolv early Passes, community groups.',
  },
];

interface PhaseStepProps {
  phases: string[];
  /**
   * Receives the complete new selection, not just the phase that was pressed.
   */
  onChange: (phases: string[]) => void;
}

/** Selects the event phases in which event pages show the mission. */
export function PhaseStep({ phases, onChange }: PhaseStepProps) {
  const colors = useColors();
  return (
    <View style={styles.page}>
      <Text color="muted">
        Select which Yolv phases this Mission targets. Each phase unlocks different placement spots and Crowd
        mindsets.
      </Text>
      {PHASE_OPTIONS.map(({ key, label, icon, color: phaseColor, desc }) => {
        // The fixed hex colors stay the same in each theme; the card without one follows the
        // theme.
        const color = phaseColor ?? colors.primary;
        // A press removes the key if it is present and appends it otherwise. From ['pre_event'],
        // pressing the post-event card gives ['pre_event', 'post_event'], and pressing the first
        // card then leaves ['post_event']. The array therefore follows the order of pressing, not
        // the order of the cards.
        const isOn = phases.includes(key);
        return (
          <PressableScale
            key={key}
            accessibilityRole="checkbox"
            accessibilityLabel={`${label}, ${desc}`}
            accessibilityState={{ checked: isOn }}
            haptic="medium"
            scaleTo={0.98}
            onPress={() => onChange(isOn ? phases.filter((phase) => phase !== key) : [...phases, key])}
            style={[styles.card, { backgroundColor: colors.fill, borderColor: isOn ? color : colors.line }]}
          >
            <IconTile icon={icon} color={color} />
            <View style={styles.words}>
              <Text variant="row" color={isOn ? colors.ink(color) : 'text'}>
                {label}
              </Text>
              <Text variant="caption">{desc}</Text>
            </View>
            <View
              style={[
                styles.tick,
                { borderColor: isOn ? color : colors.muted },
                isOn && { backgroundColor: color },
              ]}
            >
              {isOn && <Icon name="check" size={14} color={colors.on(color)} />}
            </View>
          </PressableScale>
        );
      })}
      {!phases.length && <Text variant="caption">Without a phase no event page shows it.</Text>}
    </View>
  );
}

/**
 * The tick's radius of 12 is half its size of 24, which makes it a circle.
 */
const styles = StyleSheet.create({
  page: { gap: ROW_GAP },
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.md,
    borderWidth: 1.5,
    borderRadius: RADIUS.glass,
    padding: SPACING.md,
  },
  words: { flex: 1, minWidth: 0, gap: 2 },
  tick: {
    width: 24,
    height: 24,
    borderRadius: 12,
    borderWidth: 1.5,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
