/*
 * Shows one poll as a ballot while the viewer has no picks, and as results once there are some.
 * Presses collect option indexes in local state, and the cast button hands them to the parent. The
 * card doesn't add the vote to the counts itself: new picks and counts arrive through the poll
 * prop, which swaps the options for result bars.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { shortDate } from '../../core/time/dates';
import { localDay } from '../../core/time/time';
import type { Poll } from '../../data/events/night/polls';
import { RADIUS, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { PollActionButton } from './PollActionButton';
import { PollOption } from './PollOption';
import { PollResultBar } from './PollResultBar';
import { sumVotes, voteCountText } from './voteText';

interface EventPollCardProps {
  poll: Poll;
  /**
   * The picks are positions in the poll's options, not option texts.
   */
  onCast: (pollId: string, picks: number[]) => Promise<void>;
  /** Omitted if the viewer can't delete the poll. */
  onRemove?: () => void;
}

/** Poll by the event's team. Results are visible after voting. */
export function EventPollCard({ poll, onCast, onRemove }: EventPollCardProps) {
  const colors = useColors();
  // Selection that hasn't been cast yet, as option indexes in the order they were pressed. It
  // matters only while the poll has no picks.
  const [pending, setPending] = useState<number[]>([]);
  const [isBusy, startWork, endWork] = useBusy();
  const { id, question, options, allow_multi_choice, ends_at, picks, vote_counts } = poll;
  const total = sumVotes(vote_counts);

  // With a single choice, a press replaces the selection, and pressing the same option again keeps
  // it. With multiple choices it toggles: from [0, 2], pressing 2 gives [0], while pressing 1
  // gives [0, 2, 1].
  const toggleOption = (optionIndex: number) => {
    if (!allow_multi_choice) return setPending([optionIndex]);
    setPending(
      pending.includes(optionIndex)
        ? pending.filter((pendingIndex) => pendingIndex !== optionIndex)
        : [...pending, optionIndex],
    );
  };
  // The selection isn't cleared afterwards, so it is still there to cast again if no picks arrive,
  // for example after a failed vote or a prompt to sign in.
  const submitVote = async () => {
    if (!startWork()) return;
    await onCast(id, pending);
    endWork();
  };

  // Options, picks and vote counts are matched by index, so the index also serves as key. An
  // option without a count shows 0.
  return (
    <View
      role="group"
      aria-label={question}
      style={[
        styles.card,
        { backgroundColor: colors.surface, borderColor: colors.edge, borderTopColor: colors.edgeTop },
      ]}
    >
      <View style={styles.head}>
        <View style={[styles.badge, { backgroundColor: colors.tint }]}>
          <Icon name="bar-chart-2" size={12} color="primaryInk" />
          <Text variant="over" color="primaryInk">
            POLL
          </Text>
        </View>
        <View style={styles.space} />
        {!!ends_at && <Text variant="caption">Ends {shortDate(localDay(ends_at))}</Text>}
        <PollActionButton poll={poll} onRemove={onRemove} />
      </View>
      <View>
        <Text variant="cardTitle">{question}</Text>
        <Text variant="caption">{voteCountText(total)}</Text>
      </View>
      {options.map((option, index) =>
        picks.length ? (
          <PollResultBar
            key={index}
            option={option}
            count={vote_counts[index] ?? 0}
            total={total}
            isOwn={picks.includes(index)}
          />
        ) : (
          <PollOption
            key={index}
            option={option}
            isPicked={pending.includes(index)}
            allowsMultiple={allow_multi_choice}
            onPress={() => toggleOption(index)}
          />
        ),
      )}
      {!picks.length && pending.length > 0 && (
        <Button
          kind="soft"
          wide
          label={pending.length > 1 ? `Cast Vote (${pending.length})` : 'Cast Vote'}
          busy={isBusy}
          onPress={() => void submitVote()}
        />
      )}
    </View>
  );
}

/**
 * The head's minimum of 28 fits the delete button: its size of 36 less the margins of 4 above and
 * below takes up 28.
 */
const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: RADIUS.card, padding: SPACING.lg, gap: SPACING.sm },
  head: { minHeight: 28, flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  badge: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    borderRadius: RADIUS.badge,
    paddingHorizontal: 10,
    paddingVertical: 6,
  },
  space: { flex: 1 },
});
