import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Poll } from '../../data/events/night/polls';
import { SPACING } from '../../theme';
import { Text } from '../../ui/Text';
import { PollActionButton } from '../polls/PollActionButton';
import { PollResultBar } from '../polls/PollResultBar';
import { sumVotes, voteCountText } from '../polls/voteText';

interface PollCardProps {
  poll: Poll;
  onVote: (pollId: string, option: string) => void;
  /** Omitted if the viewer can't delete the poll. */
  onRemove?: () => void;
  /** Shown next to the number of votes. */
  end?: ReactNode;
}

/** Poll about the programme. A tap votes or moves the vote; a tap on the own choice withdraws it. */
export function PollCard({ poll, onVote, onRemove, end }: PollCardProps) {
  const { id, question, options, totals, choice } = poll;
  const total = sumVotes(Object.values(totals));
  return (
    <View role="group" aria-label={question} style={styles.poll}>
      <View style={styles.head}>
        <Text variant="row" style={styles.question}>
          {question}
        </Text>
        <PollActionButton poll={poll} onRemove={onRemove} />
      </View>
      {options.map((option, index) => (
        <PollResultBar
          key={index}
          option={option}
          count={totals[option] ?? 0}
          total={total}
          isOwn={choice === option}
          onPress={() => onVote(id, option)}
        />
      ))}
      <View style={styles.foot}>
        <Text variant="caption">{voteCountText(total)}</Text>
        {end}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  poll: { gap: SPACING.sm },
  foot: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  head: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  question: { flex: 1, fontWeight: '800' },
});
