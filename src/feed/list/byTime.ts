import { eventStart } from '../../core/time/time';
import { type Days, placedEvents, upcomingEvents } from '../../data/events/feedPage';
import type { Event } from '../../data/records';

export interface ByTime {
  events: Event[];
  /** Known already, but others that are still to come stand before them. */
  waiting?: Event[];
}

interface Page {
  events: Event[];
  hasMore: boolean;
  days: Days | null;
}

/** What a page adds to a list in the order of time goes behind what is there: nothing comes in above the reader. */
export function addByTime({ events, waiting = [] }: ByTime, page: Page, now = new Date()): Required<ByTime> {
  const known = new Set(events.map(({ id }) => id));
  const added = new Map([...waiting, ...page.events].map((event) => [event.id, event]));
  const rest = [...added.values()].filter(({ id }) => !known.has(id));
  const placed = page.hasMore ? placedEvents(rest, page.days, now) : upcomingEvents(rest, page.days, now);
  return { events: [...events, ...placed], waiting: rest.filter((event) => !placed.includes(event)) };
}

const startOf = (event: Event) => eventStart(event)?.getTime() ?? 0;

/** What later pages brought, when the first one is read again. */
export function behindPage({ events, waiting = [] }: ByTime, page: Event[]) {
  const last = Math.max(...page.map(startOf));
  return [...events, ...waiting].filter((event) => startOf(event) > last);
}
