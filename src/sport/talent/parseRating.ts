import { normalizeAmount } from '../../core/money/amount';

/** A rating as it is typed: "7,5" is 7.5. Null for anything that is none from 0 to 10. */
export function parseRating(input: string): number | null {
  const rating = input.trim() ? Number(normalizeAmount(input)) : Number.NaN;
  return rating >= 0 && rating <= 10 ? rating : null;
}
