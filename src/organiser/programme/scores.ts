import { plainAmount } from '../../core/money/amount';

const USUAL_HIGHEST = 10;

/** "7,5" is 7.5; NaN for what begins with no number. */
export const scoreOf = (typed: string) => Number.parseFloat(plainAmount(typed));

export const highestOf = (typed: string) => scoreOf(typed) || USUAL_HIGHEST;

/** Why a score can't be given. */
export function faultOfScore(score: string, outOf: string) {
  const [points, highest] = [scoreOf(score), highestOf(outOf)];
  return points >= 0 && points <= highest ? null : `Score must be 0–${highest}`;
}

export const percentOf = (score: number, highest: number | null) =>
  Math.round((score / (highest || USUAL_HIGHEST)) * 100);
