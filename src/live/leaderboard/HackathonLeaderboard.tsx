import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { readContestTeams } from '../../data/events/night/teams';
import { useRead } from '../../data/kit/useRead';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import { SPACING } from '../../theme';
import { Section } from '../../ui/section/Section';
import { LeaderboardTeamRow } from './LeaderboardTeamRow';
import { rankTeams } from './rankTeams';

/** Live ranking of a hackathon's teams. */
export default function HackathonLeaderboard({ eventId }: { eventId: string }) {
  const { state, value, reload } = useRead(eventId, () => readContestTeams(eventId));
  const [openId, setOpenId] = useState<string | null>(null);
  useEventBroadcasts(eventId, 'scores', reload);
  const teams = value ? rankTeams(value.teams, value.scores) : [];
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
        {teams.map((team, index) => (
          <LeaderboardTeamRow
            key={team.id}
            team={team}
            rank={index + 1}
            isOpen={team.id === openId}
            onPress={() => setOpenId(team.id === openId ? null : team.id)}
          />
        ))}
      </View>
    </Section>
  );
}

const styles = StyleSheet.create({ teams: { gap: SPACING.sm } });
