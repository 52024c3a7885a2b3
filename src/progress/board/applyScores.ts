import type { LeaderboardEntry } from '../../data/progress/scoreBoard';

export const MAX_LEADERS = 50;

const scoreOf = ({ vibe_score }: LeaderboardEntry) => Number(vibe_score) || 0;

/** Applies live scores to the users on the board and sorts them again. Equal scores keep their order. */
export function applyScores(
  board: readonly LeaderboardEntry[],
  scores: Readonly<Record<string, number>>,
): LeaderboardEntry[] {
  return board
    .map((leader) => (leader.id in scores ? { ...leader, vibe_score: scores[leader.id] } : leader))
    .sort((a, b) => scoreOf(b) - scoreOf(a))
    .slice(0, MAX_LEADERS);
}
