import {
  type DayOrderOptions,
  eventsAfterPage,
  eventsInFinalOrder,
  sortUpcomingEvents,
} from '../../data/events/feeds/dayOrder';
import type { Event } from '../../data/records';

export interface TimeOrderedEvents {
  events: Event[];
  /** Events that are loaded but held back, because earlier ones on later pages come before them. */
  heldBack?: Event[];
}

interface TimeOrderedPage extends DayOrderOptions {
  events: Event[];
  hasMore: boolean;
}

/**
 * Appends a page to a list sorted by time. Never inserts above existing events, so that visible ones don't
 * move.
 */
export function addPageByTime(
  { events, heldBack = [] }: TimeOrderedEvents,
  page: TimeOrderedPage,
  now: Date,
): Required<TimeOrderedEvents> {
  const knownIds = new Set(events.map(({ id }) => id));
  const added = new Map([...heldBack, ...page.events].map((event) => [event.id, event]));
  const newEvents = [...added.values()].filter(({ id }) => !knownIds.has(id));
  const orderedEvents = page.hasMore
    ? eventsInFinalOrder(newEvents, page, now)
    : sortUpcomingEvents(newEvents, page, now);
  return {
    events: [...events, ...orderedEvents],
    heldBack: newEvents.filter((event) => !orderedEvents.includes(event)),
  };
}

/** Returns the events of later pages when the first page is refetched. */
export const eventsBehindPage = (
  { events, heldBack = [] }: TimeOrderedEvents,
  page: Event[],
  order: DayOrderOptions = {},
) => eventsAfterPage([...events, ...heldBack], page, order);
