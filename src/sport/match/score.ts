import type { MatchStatus, ScoreChange, SportMatch } from '../../data/sport/matches';

export type ScoreColumn = 'home_score' | 'away_score';

/** What a thumb made of one side's score. */
export interface ScoreChangeByUser {
  from: number;
  to: number;
}

/**
 * The score as it stands under the thumb. Somebody else may count the same goal meanwhile, which is one, or further, which
 * stays; and what they took back is not put there again.
 */
export function applyScoreChange(storedScore: number, userChange?: ScoreChangeByUser) {
  if (!userChange) return storedScore;
  const { from, to } = userChange;
  const way = Math.sign(to - from);
  const isTheirsAnother = (storedScore - from) * way < 0;
  return isTheirsAnother || (to - storedScore) * way < 0 ? storedScore : to;
}

export type ScoreEdits = Partial<Record<ScoreColumn, ScoreChangeByUser>>;

/** What is new in it, and nothing else: the other side may be somebody else's. */
export function changedScoreColumns(match: SportMatch, edits: ScoreEdits, status: MatchStatus): ScoreChange {
  const changes: ScoreChange = status === match.status ? {} : { status };
  if (status === 'scheduled') return { ...changes, home_score: null, away_score: null };
  for (const side of ['home_score', 'away_score'] as const) {
    const storedScore = match[side] ?? 0;
    const score = applyScoreChange(storedScore, edits[side]);
    if (score !== storedScore) changes[side] = score;
  }
  return changes;
}
