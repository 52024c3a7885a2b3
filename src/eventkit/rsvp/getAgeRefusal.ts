import { withSoftTimeout } from '../../core/withTimeout';
import { AGE_TIERS } from '../../data/events/contentRating';
import { checkEventAge } from '../../data/people/age';
import { hasBirthDate, loadViewerAge } from '../../data/people/viewerAge';
import type { Event } from '../../data/records';

type AgeLimits = Pick<Event, 'age_restriction' | 'min_age'>;

/**
 * Returns the reason if the event's age limit excludes the user. Returns null if it doesn't or if the check
 * times out; the backend checks again.
 */
export const getAgeRefusal = async (userId: string, event: AgeLimits) =>
  // Limit the waiting time: the user's action isn't saved until this check ends.
  (await withSoftTimeout(requestAgeRefusal(userId, event))) ?? null;

async function requestAgeRefusal(
  userId: string,
  { age_restriction, min_age }: AgeLimits,
): Promise<string | null> {
  const contentMinAge = min_age && min_age > AGE_TIERS.GENERAL ? min_age : 0;
  const required = Math.max(age_restriction ?? 0, contentMinAge);
  if (!required) return null;
  if ((await hasBirthDate(userId)) === false)
    return `This Yolv is ${required}+. Add your birthday on your profile first.`;
  const age = await loadViewerAge(userId);
  return checkEventAge({ age }, { age_restriction: required }, new Date()).reason ?? null;
}
