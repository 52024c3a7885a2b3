import { StyleSheet, View } from 'react-native';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { CandidateRow } from './CandidateRow';
import type { ElectedRole, GovernanceState } from './useGovernance';

/** Elected role with its description, holder and candidates. */
export function ElectedRoleCard({ role, ballot }: { role: ElectedRole; ballot: GovernanceState }) {
  const colors = useColors();
  const { key, label, blurb, icon, official, standings: candidacies, ownVote } = role;
  const { threshold, busy, isMember, vote, runForRole } = ballot;
  return (
    <View
      role="group"
      aria-label={label}
      style={[styles.card, { backgroundColor: colors.surface, borderColor: colors.edge }]}
    >
      <View style={styles.head}>
        <View style={[styles.tile, { backgroundColor: colors.fill }]}>
          <Icon name={icon} size={20} color="primaryInk" />
        </View>
        <View style={styles.words}>
          <Text variant="heading">{label}</Text>
          <Text variant="caption">{blurb}</Text>
        </View>
      </View>
      {official?.user ? (
        <View style={styles.holder}>
          <Icon name="check-circle" size={16} color={colors.ink(colors.success)} />
          <Text variant="label" color={colors.ink(colors.success)} style={styles.words}>
            {`@${official.user.username} elected · ${official.votes_at_election} teams`}
          </Text>
        </View>
      ) : (
        <Text variant="label" color="muted">{`Open seat — needs ${threshold} team votes`}</Text>
      )}
      {candidacies.length > 0 && (
        <View role="radiogroup" aria-label={`Candidates for ${label}`} style={styles.candidates}>
          {candidacies.map((candidacy) => (
            <CandidateRow
              key={candidacy.candidate_id}
              candidacy={candidacy}
              threshold={threshold}
              isOwnVote={ownVote === candidacy.candidate_id}
              isBusy={busy === `${key} ${candidacy.candidate_id}`}
              onVote={() =>
                void vote(key, candidacy.candidate_id, candidacy.candidate.username || 'candidate')
              }
            />
          ))}
        </View>
      )}
      {isMember && (
        <Button kind="ghost" icon="flag" label={`Stand for ${label}`} onPress={() => void runForRole(key)} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: ROW_GAP, padding: SPACING.md, borderWidth: 1, borderRadius: RADIUS.glass },
  head: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  tile: { width: 40, height: 40, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1, minWidth: 0 },
  holder: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  candidates: { gap: SPACING.sm },
});
