import { StyleSheet, View } from 'react-native';
import type { CandidateVotes } from '../../data/sport/tournamentEngine';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

interface CandidateRowProps {
  candidacy: CandidateVotes;
  threshold: number;
  isOwnVote: boolean;
  isBusy: boolean;
  onVote: () => void;
}

/** Candidate for a role, with a bar that shows the votes needed. */
export function CandidateRow({ candidacy, threshold, isOwnVote, isBusy, onVote }: CandidateRowProps) {
  const colors = useColors();
  const { candidate, votes } = candidacy;
  const name = candidate.username || 'candidate';
  const share = Math.min(100, Math.round((votes / threshold) * 100));
  return (
    <PressableScale
      role="radio"
      accessibilityLabel={`@${name}, ${votes} of ${threshold} votes`}
      accessibilityState={{ checked: isOwnVote, busy: isBusy }}
      disabled={isBusy}
      onPress={onVote}
      style={[
        styles.row,
        {
          backgroundColor: isOwnVote ? colors.tint : colors.fill,
          borderColor: isOwnVote ? colors.primary : 'transparent',
        },
      ]}
    >
      <View
        style={[
          styles.bar,
          { width: `${share}%`, backgroundColor: isOwnVote ? colors.tint : colors.fillStrong },
        ]}
      />
      <Avatar name={name} url={candidate.avatar_url} size={32} />
      <Text variant="row" numberOfLines={2} style={styles.name}>
        {`@${name}`}
        {isOwnVote && <Text variant="cardBody">{' · your\u00a0vote'}</Text>}
      </Text>
      <Text variant="row">
        {votes}
        <Text variant="row" style={styles.of}>{`/${threshold}`}</Text>
      </Text>
      <Icon name={isOwnVote ? 'check-circle' : 'circle'} size={20} color={isOwnVote ? 'text' : 'muted'} />
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  row: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    paddingLeft: SPACING.sm,
    paddingRight: SPACING.md,
    borderRadius: 14,
    borderWidth: 1.5,
    overflow: 'hidden',
  },
  bar: { position: 'absolute', left: 0, top: 0, bottom: 0 },
  name: { flex: 1, minWidth: 0 },
  of: { fontWeight: '500' },
});
