import { useRef } from 'react';
import type { Spot } from '../../core/geo';
import { CalendarManager, type DaysFilter } from '../../data/events/feeds/calendarManager';
import { usePages } from '../../data/kit/usePages';
import type { Event } from '../../data/records';
import { viewerPlace } from '../../device/place/viewerPlace';
import { eventStore, useStanding } from '../../eventkit/eventStore';
import { placeOf } from './days';

/** The backend answers no more at once. */
const MOST = 100;

/** The events of some days, near ones first, kept up to date. Null requests nothing. */
export function useDayList(filter: DaysFilter | null) {
  /** The moment by which they are sorted: it stays the same from page to page. */
  const at = useRef<Date | null>(null);
  /** The viewer's position when the first page was read: a position found later doesn't re-sort the list. */
  const near = useRef<Spot | null>(null);
  const place = (event: Event) => placeOf(event, at.current ?? new Date(), filter?.from ?? '', near.current);
  const order = (one: Event, other: Event) => (place(one) < place(other) ? -1 : 1);
  const list = usePages<Event>(
    filter && JSON.stringify(filter),
    async ({ from, size }) => {
      if (!filter) return [];
      const askedAt = Date.now();
      const readAt = (from && at.current) || new Date(askedAt);
      at.current = readAt;
      if (!from) near.current = await viewerPlace.known();
      const page = await CalendarManager.fetchPage(filter, readAt, from, size, near.current);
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
