import { normalizeAmount } from '../../core/money/amount';

const DEFAULT_MAX_SCORE = 10;

/** Returns 7.5 for "7,5"; NaN if the text doesn't start with a number. */
export const parseScore = (text: string) => Number.parseFloat(normalizeAmount(text));

export const parseMaxScore = (text: string) => parseScore(text) || DEFAULT_MAX_SCORE;

/** Returns the validation problem of a score, or null. */
export function findScoreProblem(score: string, maxScore: string) {
  const [points, highest] = [parseScore(score), parseMaxScore(maxScore)];
  return points >= 0 && points <= highest ? null : `Score must be 0–${highest}`;
}

export const scorePercentage = (score: number, highest: number | null) =>
  Math.round((score / (highest || DEFAULT_MAX_SCORE)) * 100);
