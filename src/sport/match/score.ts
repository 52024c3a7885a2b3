import type { MatchStatus, ScoreChange, SportMatch } from '../../data/sport/matches';

export type ScoreColumn = 'home_score' | 'away_score';

/** Change the user made to one side's score. */
export interface ScoreEdit {
  from: number;
  to: number;
}

/**
 * Merges the user's change with the stored score. If two people count the same goal, it counts once; a higher
 * score from another scorer stays, and a goal they removed isn't restored.
 */
export function applyScoreChange(storedScore: number, userChange?: ScoreEdit) {
  if (!userChange) return storedScore;
  const { from, to } = userChange;
  const direction = Math.sign(to - from);
  const hasOppositeChange = (storedScore - from) * direction < 0;
  return hasOppositeChange || (to - storedScore) * direction < 0 ? storedScore : to;
}

export type ScoreEdits = Partial<Record<ScoreColumn, ScoreEdit>>;

/** Returns only changed columns, since another scorer may edit the other side. */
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
