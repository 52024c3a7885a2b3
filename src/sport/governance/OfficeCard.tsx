import { StyleSheet, View } from 'react-native';
import { RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { CandidateRow } from './CandidateRow';
import type { Governance, Office } from './useGovernance';

/** One office: what it does, who holds it, who wants it. */
export function OfficeCard({ office, ballot }: { office: Office; ballot: Governance }) {
  const roles = useRoles();
  const { key, label, blurb, icon, official, standings, ownVote } = office;
  const { threshold, busy, isMember, vote, stand } = ballot;
  return (
    <View
      role="group"
      aria-label={label}
      style={[styles.card, { backgroundColor: roles.surface, borderColor: roles.edge }]}
    >
      <View style={styles.head}>
        <View style={[styles.tile, { backgroundColor: roles.fill }]}>
          <Icon name={icon} size={20} color="primaryInk" />
        </View>
        <View style={styles.words}>
          <Text variant="heading">{label}</Text>
          <Text variant="caption">{blurb}</Text>
        </View>
      </View>
      {official?.user ? (
        <View style={styles.holder}>
          <Icon name="check-circle" size={16} color={roles.ink(roles.success)} />
          <Text variant="label" color={roles.ink(roles.success)} style={styles.words}>
            {`@${official.user.username} elected · ${official.votes_at_election} teams`}
          </Text>
        </View>
      ) : (
        <Text variant="label" color="muted">{`Open seat — needs ${threshold} team votes`}</Text>
      )}
      {standings.length > 0 && (
        <View role="radiogroup" aria-label={`Candidates for ${label}`} style={styles.candidates}>
          {standings.map((standing) => (
            <CandidateRow
              key={standing.candidate_id}
              standing={standing}
              threshold={threshold}
              isOwnVote={ownVote === standing.candidate_id}
              isBusy={busy === `${key} ${standing.candidate_id}`}
              onVote={() => void vote(key, standing.candidate_id, standing.candidate.username || 'candidate')}
            />
          ))}
        </View>
      )}
      {isMember && (
        <Button kind="ghost" icon="flag" label={`Stand for ${label}`} onPress={() => void stand(key)} />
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
