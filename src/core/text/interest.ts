import { entryOf } from './records';

/** What a word of the sign-up is called among the categories. */
const WORDS = { sports: 'sport' };

/** An interest as a category: "Music" of the sign-up is the "music" that people choose later. */
export function interestKey(interest: string) {
  const word = interest.trim().toLowerCase();
  return entryOf(WORDS, word) ?? word;
}
