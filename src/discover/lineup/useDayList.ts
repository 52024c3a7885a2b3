import { useRef } from 'react';
import { CalendarManager, type DaysFilter } from '../../data/events/feeds/calendarManager';
import { usePages } from '../../data/kit/usePages';
import type { Event } from '../../data/records';
import { eventStore, useStanding } from '../../eventkit/eventStore';
import { placeOf } from './days';

/** The backend answers no more at once. */
const MOST = 100;

/** The events of some days in the order of time, kept up with what happens. Null asks for nothing. */
export function useDayList(filter: DaysFilter | null) {
  /** The moment by which they are sorted: it stays the same from page to page. */
  const at = useRef<Date | null>(null);
  const place = (event: Event) => placeOf(event, at.current ?? new Date(), filter?.from ?? '');
  const order = (one: Event, other: Event) => (place(one) < place(other) ? -1 : 1);
  const list = usePages<Event>(
    filter && JSON.stringify(filter),
    async ({ from, size }) => {
      if (!filter) return [];
      const askedAt = Date.now();
      const readAt = (from && at.current) || new Date(askedAt);
      at.current = readAt;
      const page = await CalendarManager.fetchPage(filter, readAt, from, size);
      if (page) eventStore.learn(page.events, askedAt);
      return page && { rows: page.events, total: page.total };
    },
    { order, most: MOST, shows: useStanding() },
  );
  const last = list.rows.at(-1);
  return {
    ...list,
    /** An event that belongs here and was posted just now, or has changed: then it may be counted already. */
    add(event: Event, isNew: boolean) {
      if (isNew || !list.hasMore || (last && order(event, last) < 0)) list.add(event);
    },
  };
}
