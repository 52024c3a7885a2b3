import type { Team, TeamScore } from '../../data/events/night/teams';

export interface LeaderboardTeam extends Team {
  /** In percent; null before the first judgement. */
  avgScore: number | null;
  scoreCount: number;
  /** In the order in which they were judged. */
  byCategory: { category: string; percent: number }[];
}

/** The best first; whoever wasn't judged follows, and equals stay in the order of their names. */
export function ranked(teams: Team[], scores: TeamScore[]): LeaderboardTeam[] {
  return teams
    .map((team) => {
      const own = scores.filter(({ team_id }) => team_id === team.id);
      const scoreCount = own.reduce((sum, { judged }) => sum + judged, 0);
      return {
        ...team,
        scoreCount,
        avgScore: scoreCount ? own.reduce((sum, { percent }) => sum + percent, 0) / scoreCount : null,
        byCategory: own.map(({ category, judged, percent }) => ({
          category: category || 'Overall',
          percent: percent / judged,
        })),
      };
    })
    .sort((a, b) => (b.avgScore ?? -1) - (a.avgScore ?? -1));
}
