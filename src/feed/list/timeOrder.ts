import {
  type DayOrderOptions,
  eventsAfterPage,
  eventsInFinalOrder,
  upcomingEvents,
} from '../../data/events/feeds/dayOrder';
import type { Event } from '../../data/records';

export interface TimeOrderedEvents {
  events: Event[];
  /** Known already, but others that are still to come stand before them. */
  heldBack?: Event[];
}

interface TimeOrderedPage extends DayOrderOptions {
  events: Event[];
  hasMore: boolean;
}

/** What a page adds to a list in the order of time goes behind what is there: nothing comes in above the reader. */
export function addPageByTime(
  { events, heldBack = [] }: TimeOrderedEvents,
  page: TimeOrderedPage,
  now: Date,
): Required<TimeOrderedEvents> {
  const knownIds = new Set(events.map(({ id }) => id));
  const added = new Map([...heldBack, ...page.events].map((event) => [event.id, event]));
  const rest = [...added.values()].filter(({ id }) => !knownIds.has(id));
  const placed = page.hasMore ? eventsInFinalOrder(rest, page, now) : upcomingEvents(rest, page, now);
  return { events: [...events, ...placed], heldBack: rest.filter((event) => !placed.includes(event)) };
}

/** What later pages brought, when the first one is read again. */
export const eventsBehindPage = (
  { events, heldBack = [] }: TimeOrderedEvents,
  page: Event[],
  order: DayOrderOptions = {},
) => eventsAfterPage([...events, ...heldBack], page, order);
