import { StyleSheet, View } from 'react-native';
import { alpha, SPACING, useColors } from '../../theme';
import { GlitterBurst } from '../../ui/effects/GlitterBurst';
import { GlassView } from '../../ui/glass/GlassView';
import { Icon } from '../../ui/Icon';
import { ProgressBar } from '../../ui/ProgressBar';
import { Text } from '../../ui/Text';
import { headlinerRevealOf } from '../headlinerReveal';
import type { EventPageProps } from '../useEventPage';

const GOLD_COLOR = '#fbbf24';

/** Shows a secret headliner, who is revealed once enough people are going. */
export function SecretHeadliner({ page: { event, isOver, isCancelled } }: EventPageProps) {
  const colors = useColors();
  if (!event.secret_act) return null;
  const { threshold, isRevealed, percent, left } = headlinerRevealOf(event);
  // A headliner who wasn't revealed in time stays secret.
  if ((isOver || isCancelled) && !isRevealed) return null;
  const gold = colors.ink(GOLD_COLOR);
  return (
    <GlassView style={[styles.card, isRevealed && { borderColor: alpha(GOLD_COLOR, 0.6) }]}>
      <View style={styles.line}>
        <Icon name={isRevealed ? 'star' : 'lock'} size={16} color={isRevealed ? gold : 'muted'} />
        <Text variant="row" color={isRevealed ? gold : 'text'}>
          {isRevealed ? 'Headliner revealed' : 'Secret headliner'}
        </Text>
      </View>
      {isRevealed ? (
        <Text variant="title" color={gold} accessibilityRole="text">
          {`🎤 ${event.secret_act}`}
        </Text>
      ) : (
        <>
          <Text variant="title" color="muted" accessibilityRole="text" aria-label="Not revealed yet">
            ▓▓▓▓▓▓
          </Text>
          <ProgressBar value={percent / 100} label="Until the headliner is revealed" height={4} />
          <Text variant="caption">{`${event.going}/${threshold} RSVPs · ${left} more to reveal`}</Text>
        </>
      )}
      <GlitterBurst trigger={isRevealed ? 1 : 0} size={150} />
    </GlassView>
  );
}

const styles = StyleSheet.create({
  card: { padding: SPACING.md, gap: 10 },
  line: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
});
