import { AGE_TIERS, findRatedWord } from '../data/events/contentRating';
import type { PostForm } from './postForm';

/**
 * Returns a note with the word that raised the age rating, since even a harmless word can hide the event from
 * minors.
 */
export function contentRatingText({ title, description, ageMin }: PostForm) {
  const rated = findRatedWord(`${title} ${description}`);
  if (!rated || rated.minAge <= ageMin) return null;
  const audience = rated.minAge === AGE_TIERS.ADULT ? 'to adults only' : `from ${rated.minAge} on`;
  return `🔞 Shown ${audience}, because of "${rated.word}"`;
}
