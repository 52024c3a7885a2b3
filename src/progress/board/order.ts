import type { Leader } from '../../data/progress/scoreBoard';

export const MOST = 50;

const scoreOf = ({ vibe_score }: Leader) => Number(vibe_score) || 0;

/** The board with the scores that were told: nobody joins it, and equals keep their order. */
export function withScores(board: readonly Leader[], scores: Readonly<Record<string, number>>): Leader[] {
  return board
    .map((leader) => (leader.id in scores ? { ...leader, vibe_score: scores[leader.id] } : leader))
    .sort((a, b) => scoreOf(b) - scoreOf(a))
    .slice(0, MOST);
}
