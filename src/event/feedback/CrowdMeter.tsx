import { StyleSheet, View } from 'react-native';
import { openSignIn } from '../../shell/screens';
import type { EventSlotProps } from '../../shell/slots';
import { alpha, ROW_GAP, SPACING, useColors } from '../../theme';
import { LiveDot } from '../../ui/LiveDot';
import { PressableScale } from '../../ui/PressableScale';
import { ProgressBar } from '../../ui/ProgressBar';
import { Section } from '../../ui/section/Section';
import { Text } from '../../ui/Text';
import { CROWD_LEVELS, crowdVerdictOf } from './crowdVerdict';
import { useCrowdVotes } from './useCrowdVotes';

const NO_VOTES_TEXT = 'Be the first to call the vibe';

/** Shows how full the venue is, by the votes of people there. */
export default function CrowdMeter({ event, userId }: Pick<EventSlotProps, 'event' | 'userId'>) {
  const colors = useColors();
  const { state, reload, totals, own: ownVote, vote } = useCrowdVotes(event.id, userId);
  const { voters, level, fill } = crowdVerdictOf(totals);
  return (
    <Section
      title="Crowd right now"
      icon="activity"
      invitation={NO_VOTES_TEXT}
      isUsed={voters > 0}
      isPanel
      state={state}
      onRetry={reload}
      start={<LiveDot size={10} />}
      end={
        level && (
          <Text variant="row" color={colors.ink(level.color)} style={styles.level}>
            {level.emoji} {level.label}
          </Text>
        )
      }
    >
      <ProgressBar value={fill} label="How full it is" color={level?.color ?? alpha(colors.primary, 0.3)} />
      <View role="group" aria-label="How full is it?" style={styles.levels}>
        {CROWD_LEVELS.map(({ value, label, color, emoji }) => {
          const isOwn = ownVote === value;
          return (
            <PressableScale
              key={value}
              accessibilityLabel={`Vote ${label}`}
              accessibilityState={{ selected: isOwn }}
              haptic="select"
              onPress={() => void (userId ? vote(value) : openSignIn())}
              style={[
                styles.choice,
                {
                  backgroundColor: isOwn ? colors.soft(color) : colors.fill,
                  borderColor: isOwn ? color : 'transparent',
                },
              ]}
            >
              <Text style={styles.emoji}>{emoji}</Text>
              <Text variant="label" color={isOwn ? colors.softInk(color) : 'muted'}>
                {label}
              </Text>
            </PressableScale>
          );
        })}
      </View>
      <Text variant="caption">
        {voters ? `${voters} ${voters === 1 ? 'person' : 'people'} voted · last 45 min` : NO_VOTES_TEXT}
      </Text>
    </Section>
  );
}

const styles = StyleSheet.create({
  level: { fontWeight: '800' },
  levels: { flexDirection: 'row', gap: SPACING.sm, marginVertical: ROW_GAP },
  choice: {
    flex: 1,
    minHeight: 64,
    borderRadius: 14,
    borderWidth: 2,
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.xs,
  },
  emoji: { fontSize: 22, lineHeight: 28 },
});
