import { filterByViewerAge } from '../data/events/contentRating';
import { loadViewerAge, viewerAgeSync } from '../data/people/viewerAge';
import type { Event } from '../data/records';

/** Filters events by the viewer's known age. Their own events always remain. */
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

/** Loads the viewer's age if necessary, then filters the events by it. */
export async function readEventsForViewer<E extends Event>(userId: string | null, events: E[]): Promise<E[]> {
  const visible = filterVisibleEvents(userId, events);
  if (visible.length === events.length || !userId) return visible;
  await loadViewerAge(userId);
  return filterVisibleEvents(userId, events);
}
