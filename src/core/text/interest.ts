import { getOwnValue } from './records';

/** Interests in the sign-up whose category has another name. */
const CATEGORY_BY_INTEREST = { sports: 'sport' };

/** Returns the category of an interest: "Music" in the sign-up is the category "music". */
export function categoryOfInterest(interest: string) {
  const normalized = interest.trim().toLowerCase();
  return getOwnValue(CATEGORY_BY_INTEREST, normalized) ?? normalized;
}
