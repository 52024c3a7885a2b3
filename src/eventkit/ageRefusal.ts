import { checkEventAge } from '../data/people/age';
import { loadViewerAge } from '../data/people/viewerAge';
import type { Event } from '../data/records';

/** Why somebody is too young for an event, as it is told to them; null when they may come. */
export async function ageRefusal(
  userId: string,
  event: Pick<Event, 'age_restriction'>,
): Promise<string | null> {
  if (!event.age_restriction) return null;
  const age = await loadViewerAge(userId);
  return checkEventAge({ age }, event).reason ?? null;
}
