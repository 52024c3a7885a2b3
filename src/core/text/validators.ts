/*
 * Turns raw input into values ready for use, or throws an error that says what is wrong. The
 * validators work independently and share no state: text passes through `sanitizeContent`, and
 * addresses are checked with `isValidUrl`.
 */
import { isValidUrl } from './links';
import { sanitizeContent } from './sanitize';

/** Returns the sanitized text. Throws an error whose message can be shown to the user. */
export function validateTextInput(
  text: unknown,
  { field = 'Field', minLen = 1, maxLen = 1000 } = {},
): string {
  if (typeof text !== 'string') throw new Error(`${field} must be text.`);
  const trimmed = text.trim();
  // Both limits count UTF-16 units after trimming, so an emoji can count as two or more.
  if (trimmed.length < minLen) throw new Error(`${field} is too short (min ${minLen} chars).`);
  if (trimmed.length > maxLen) throw new Error(`${field} is too long (max ${maxLen} chars).`);
  return sanitizeContent(trimmed);
}

export function validateUrl(
  address: string | null | undefined,
  { field = 'URL', allowEmpty = true } = {},
): string | null {
  const trimmed = (address ?? '').trim();
  if (!trimmed) {
    if (allowEmpty) return null;
    throw new Error(`${field} is required.`);
  }
  if (!isValidUrl(trimmed)) throw new Error(`${field} is not a valid URL.`);
  return trimmed;
}

export function validatePrice(value: unknown): string {
  if (value === null || value === undefined || value === '' || value === 'FREE') return 'FREE';
  const price = Number.parseFloat(String(value));
  // The negated comparison also rejects NaN, which `price < 0` would let through.
  if (!(price >= 0)) throw new Error('Price must be a positive number or FREE.');
  if (price > 100_000) throw new Error('Price seems unreasonably high — check the value.');
  // "49.9" becomes "49.90", and 0 becomes "0.00", not "FREE".
  return price.toFixed(2);
}
