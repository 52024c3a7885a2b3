import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { readTeams } from '../../data/events/night/teams';
import { useRead } from '../../data/kit/useRead';
import { useEventNews } from '../../eventkit/useEventNews';
import { SPACING } from '../../theme';
import { Section } from '../../ui/section/Section';
import { ranked } from './ranking';
import { TeamRow } from './TeamRow';

/** The teams of a contest as the judges see them, while they judge. */
export default function HackathonLeaderboard({ eventId }: { eventId: string }) {
  const { state, value, reload } = useRead(eventId, () => readTeams(eventId));
  const [openId, setOpenId] = useState<string | null>(null);
  useEventNews(eventId, 'scores', reload);
  const teams = value ? ranked(value.teams, value.scores) : [];
  if (!teams.length && state !== 'error') return null;
  return (
    <Section
      title="Leaderboard"
      icon="award"
      invitation=""
      isUsed={teams.length > 0}
      count={`${teams.length} ${teams.length === 1 ? 'team' : 'teams'}`}
      state={state}
      onRetry={reload}
    >
      <View role="list" style={styles.teams}>
        {teams.map((team, at) => (
          <TeamRow
            key={team.id}
            team={team}
            place={at + 1}
            isOpen={team.id === openId}
            onPress={() => setOpenId(team.id === openId ? null : team.id)}
          />
        ))}
      </View>
    </Section>
  );
}

const styles = StyleSheet.create({ teams: { gap: SPACING.sm } });
