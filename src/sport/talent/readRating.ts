import { plainAmount } from '../../core/money/amount';

/** A rating as it is typed: "7,5" is 7.5. Null for anything that is none from 0 to 10. */
export function readRating(typed: string): number | null {
  const rating = typed.trim() ? Number(plainAmount(typed)) : Number.NaN;
  return rating >= 0 && rating <= 10 ? rating : null;
}
