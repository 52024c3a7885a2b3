import type { ContestTeamSummary, TeamScore } from '../../data/events/night/teams';

export interface LeaderboardTeam extends ContestTeamSummary {
  /** In percent; null before the first judgement. */
  avgScore: number | null;
  scoreCount: number;
  /** In the order in which they were judged. */
  byCategory: { category: string; percent: number }[];
}

/** The best first; whoever wasn't judged follows, and equals stay in the order of their names. */
export function rankTeams(teams: ContestTeamSummary[], scores: TeamScore[]): LeaderboardTeam[] {
  return teams
    .map((team) => {
      const teamScores = scores.filter(({ team_id }) => team_id === team.id);
      const scoreCount = teamScores.reduce((sum, { judged }) => sum + judged, 0);
      return {
        ...team,
        scoreCount,
        avgScore: scoreCount ? teamScores.reduce((sum, { percent }) => sum + percent, 0) / scoreCount : null,
        byCategory: teamScores.map(({ category, judged, percent }) => ({
          category: category || 'Overall',
          percent: percent / judged,
        })),
      };
    })
    .sort((a, b) => (b.avgScore ?? -1) - (a.avgScore ?? -1));
}
