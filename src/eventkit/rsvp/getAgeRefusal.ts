import { withSoftTimeout } from '../../core/withTimeout';
import { AGE_TIERS } from '../../data/events/contentRating';
import { checkEventAge } from '../../data/people/age';
import { hasBirthDate, loadViewerAge } from '../../data/people/viewerAge';
import type { Event } from '../../data/records';

type AgeLimits = Pick<Event, 'age_restriction' | 'min_age'>;

/**
 * Why somebody is too young for an event or what its text is rated, as it is told to them; null when they may come, or
 * when nobody can tell: the backend has the last word.
 */
export const getAgeRefusal = async (userId: string, event: AgeLimits) =>
  // What was tapped would wait for a dead line, and be lost if the app ends meanwhile.
  (await withSoftTimeout(requestAgeRefusal(userId, event))) ?? null;

async function requestAgeRefusal(
  userId: string,
  { age_restriction, min_age }: AgeLimits,
): Promise<string | null> {
  const rated = min_age && min_age > AGE_TIERS.GENERAL ? min_age : 0;
  const required = Math.max(age_restriction ?? 0, rated);
  if (!required) return null;
  if ((await hasBirthDate(userId)) === false)
    return `This Yolv is ${required}+. Add your birthday on your profile first.`;
  const age = await loadViewerAge(userId);
  return checkEventAge({ age }, { age_restriction: required }, new Date()).reason ?? null;
}
