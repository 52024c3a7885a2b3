import type { ContestTeamSummary, TeamScore } from '../../data/events/night/teams';

export interface LeaderboardTeam extends ContestTeamSummary {
  /** In percent; null before the first score. */
  avgScore: number | null;
  scoreCount: number;
  /** In the order of judging. */
  byCategory: { category: string; percent: number }[];
}

/**
 * Sorts teams by average score; teams without scores come last. Ties keep the order of `teams`, which is by
 * name.
 */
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
