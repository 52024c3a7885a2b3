import { normalizeAmount } from '../../core/money/amount';

/** Returns a typed rating from 0 to 10, or null if invalid. "7,5" is 7.5. */
export function parseRating(input: string): number | null {
  const rating = input.trim() ? Number(normalizeAmount(input)) : Number.NaN;
  return rating >= 0 && rating <= 10 ? rating : null;
}
