/*
 * Shows a vote on the winner of a match, with one pressable row per option. The match card of the
 * event supplies the teams and status, and useMatchPredictions supplies the options, the votes and
 * the user's pick. The shares stay hidden until the user has picked or the match is over, and from
 * then on voting is closed only by the end of the match. A change of teams or of the completed
 * state triggers a reload.
 */
import { useEffect, useEffectEvent } from 'react';
import { StyleSheet, View } from 'react-native';
import { parseMatchCard } from '../../eventkit/matchCard/parseMatchCard';
import type { EventSlotProps } from '../../shell/slots';
import { RADIUS, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { AnimatedCounter } from '../../ui/motion/AnimatedCounter';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { predictionPercentage, useMatchPredictions } from './useMatchPredictions';

/** Lets fans predict the winner. Results are visible after voting and, for all users, after the match. */
export default function MatchPredictionCard({ event, userId }: Pick<EventSlotProps, 'event' | 'userId'>) {
  const colors = useColors();
  // The result can be empty, so the reads below use optional chaining.
  const match = parseMatchCard(event.match_card);
  const { value, isVoting, vote, reload } = useMatchPredictions(event.id, userId, match?.home.id);
  const isCompleted = match?.status === 'completed';
  // Joined into one string so that the effect compares the names by value; the parsed match object
  // could be a new one on each render and would trigger it every time.
  const teams = match && `${match.home.name} ${match.away.name}`;
  // Reads the latest value and reload without making them dependencies. Nothing is reloaded while
  // no value is there yet.
  const onMatchChange = useEffectEvent(() => value && reload());
  // void discards the result, because React expects an effect to return a cleanup function or
  // nothing.
  useEffect(() => void onMatchChange(), [isCompleted, teams]);
  // A choice needs two options. This return has to stay below the hooks, which must run in the
  // same order on each render.
  if (!value || value.options.length < 2) return null;
  const { options, votes, pick } = value;
  // Either source is enough to end the vote: the status on the match card or the flag that comes
  // with the votes.
  const isOver = isCompleted || !!votes.is_over;
  // Before the vote the percentages are also left out of the accessibility label, so they aren't
  // read aloud early.
  const isOpen = isOver || pick !== null;
  // A finished match without votes would show nothing but zeros, so the card is hidden.
  if (isOver && !votes.total) return null;
  return (
    <View
      role="region"
      aria-label="Who will win?"
      style={[
        styles.card,
        { backgroundColor: colors.surface, borderColor: colors.edge, borderTopColor: colors.edgeTop },
      ]}
    >
      <View style={styles.head}>
        <Icon name="zap" size={18} color="primaryInk" />
        <Text variant="heading" style={styles.title}>
          Who will win?
        </Text>
        <AnimatedCounter variant="caption" value={votes.total} format={(count) => `${count} votes`} />
      </View>
      {options.map((option) => {
        // The pick is stored as the option's label, not its key, and the shares are looked up by
        // label as well, so the labels must differ from each other.
        const isOwnPick = option.label === pick;
        const share = predictionPercentage(votes, option.label);
        return (
          <PressableScale
            key={option.key}
            scaleTo={0.98}
            haptic=""
            disabled={isVoting || isOver}
            aria-pressed={isOwnPick}
            accessibilityLabel={isOpen ? `${option.label}, ${share}%` : option.label}
            onPress={() => void vote(option)}
            style={[styles.row, { borderColor: isOwnPick ? colors.primaryInk : colors.line }]}
          >
            {isOpen && (
              <View
                style={[
                  styles.bar,
                  { width: `${share}%`, backgroundColor: isOwnPick ? colors.tint : colors.fill },
                ]}
              />
            )}
            <Text variant="row" numberOfLines={1} style={styles.label}>
              {isOwnPick ? `${option.label}  ✓` : option.label}
            </Text>
            {isOpen ? (
              <Text variant="row" color={isOwnPick ? 'primaryInk' : 'muted'}>{`${share}%`}</Text>
            ) : (
              <Icon name="chevron-right" size={18} color="muted" />
            )}
          </PressableScale>
        );
      })}
      {pick !== null && !isOver && (
        <Text variant="small" center>
          Tap another to change your call
        </Text>
      )}
    </View>
  );
}

/**
 * The share bar lies behind the text with absolute position, and the row's hidden overflow cuts it
 * to the rounded corners.
 */
const styles = StyleSheet.create({
  card: { gap: SPACING.sm, padding: SPACING.md, borderWidth: 1, borderRadius: RADIUS.card },
  head: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  title: { flex: 1 },
  row: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    paddingHorizontal: SPACING.md,
    borderWidth: 1.5,
    borderRadius: RADIUS.input,
    overflow: 'hidden',
  },
  bar: { position: 'absolute', left: 0, top: 0, bottom: 0 },
  label: { flex: 1, minWidth: 0 },
});
