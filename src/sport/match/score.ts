import type { MatchStatus, ScoreChange, SportMatch } from '../../data/sport/matches';

export type Side = 'home_score' | 'away_score';

/** What a thumb made of one side's score. */
export interface Counted {
  from: number;
  to: number;
}

/**
 * The score as it stands under the thumb. Somebody else may count the same goal meanwhile, which is one, or further, which
 * stays; and what they took back is not put there again.
 */
export function scoreWith(stored: number, counted?: Counted) {
  if (!counted) return stored;
  const { from, to } = counted;
  const way = Math.sign(to - from);
  const isTheirsAnother = (stored - from) * way < 0;
  return isTheirsAnother || (to - stored) * way < 0 ? stored : to;
}

export type CountedSides = Partial<Record<Side, Counted>>;

/** What is new in it, and nothing else: the other side may be somebody else's. */
export function changesTo(match: SportMatch, counted: CountedSides, status: MatchStatus): ScoreChange {
  const changes: ScoreChange = status === match.status ? {} : { status };
  if (status === 'scheduled') return { ...changes, home_score: null, away_score: null };
  for (const side of ['home_score', 'away_score'] as const) {
    const stored = match[side] ?? 0;
    const score = scoreWith(stored, counted[side]);
    if (score !== stored) changes[side] = score;
  }
  return changes;
}
