import { filterByViewerAge } from '../data/events/contentRating';
import { loadViewerAge, viewerAgeSync } from '../data/people/viewerAge';
import type { Event } from '../data/records';

/** What a viewer may see of a list, as far as their age is known; their own events always. */
export function filterVisibleEvents<E extends Event>(userId: string | null, events: E[]): E[] {
  const allowed = new Set(
    filterByViewerAge(
      events,
      viewerAgeSync(userId, new Date()),
      ({ title, description }) => `${title} ${description ?? ''}`,
    ),
  );
  return events.filter((event) => allowed.has(event) || (!!userId && event.author_id === userId));
}

/** The same, for certain: the age is read when something in the list is not for everybody. */
export async function readEventsForViewer<E extends Event>(userId: string | null, events: E[]): Promise<E[]> {
  const visible = filterVisibleEvents(userId, events);
  if (visible.length === events.length || !userId) return visible;
  await loadViewerAge(userId);
  return filterVisibleEvents(userId, events);
}
