import { type ByDay, eventsBehind, placedEvents, upcomingEvents } from '../../data/events/feeds/dayOrder';
import type { Event } from '../../data/records';

export interface ByTime {
  events: Event[];
  /** Known already, but others that are still to come stand before them. */
  waiting?: Event[];
}

interface Page extends ByDay {
  events: Event[];
  hasMore: boolean;
}

/** What a page adds to a list in the order of time goes behind what is there: nothing comes in above the reader. */
export function addByTime({ events, waiting = [] }: ByTime, page: Page, now: Date): Required<ByTime> {
  const known = new Set(events.map(({ id }) => id));
  const added = new Map([...waiting, ...page.events].map((event) => [event.id, event]));
  const rest = [...added.values()].filter(({ id }) => !known.has(id));
  const placed = page.hasMore ? placedEvents(rest, page, now) : upcomingEvents(rest, page, now);
  return { events: [...events, ...placed], waiting: rest.filter((event) => !placed.includes(event)) };
}

/** What later pages brought, when the first one is read again. */
export const behindPage = ({ events, waiting = [] }: ByTime, page: Event[], order: ByDay = {}) =>
  eventsBehind([...events, ...waiting], page, order);
