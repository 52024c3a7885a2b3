import { getOwnValue } from './records';

/** What a word of the sign-up is called among the categories. */
const CATEGORY_BY_INTEREST = { sports: 'sport' };

/** An interest as a category: "Music" of the sign-up is the "music" that people choose later. */
export function interestKey(interest: string) {
  const normalized = interest.trim().toLowerCase();
  return getOwnValue(CATEGORY_BY_INTEREST, normalized) ?? normalized;
}
