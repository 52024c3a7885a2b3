import { useRef } from 'react';
import type { LatLon } from '../../core/geo';
import { type CalendarFilter, CalendarManager } from '../../data/events/feeds/calendarManager';
import { usePages } from '../../data/kit/usePages';
import type { Event } from '../../data/records';
import { viewerLocation } from '../../device/place/viewerLocation';
import { eventStore, useIsEventListed } from '../../eventkit/eventStore';
import { lineupSortKey } from './lineupDays';

/** The backend answers no more at once. */
const MAX_PAGE_SIZE = 100;

/** The events of some days, near ones first, kept up to date. Null requests nothing. */
export function useDayEvents(filter: CalendarFilter | null) {
  /** The moment by which they are sorted: it stays the same from page to page. */
  const at = useRef<Date | null>(null);
  /** The viewer's position when the first page was read: a position found later doesn't re-sort the list. */
  const viewerPosition = useRef<LatLon | null>(null);
  const sortKey = (event: Event) =>
    lineupSortKey(event, at.current ?? new Date(), filter?.from ?? '', viewerPosition.current);
  const order = (a: Event, b: Event) => (sortKey(a) < sortKey(b) ? -1 : 1);
  const list = usePages<Event>(
    filter && JSON.stringify(filter),
    async ({ from, size }) => {
      if (!filter) return [];
      const askedAt = Date.now();
      const readAt = (from && at.current) || new Date(askedAt);
      at.current = readAt;
      if (!from) viewerPosition.current = await viewerLocation.known();
      const page = await CalendarManager.fetchPage(filter, readAt, from, size, viewerPosition.current);
      if (page) eventStore.learn(page.events, askedAt);
      return page && { rows: page.events, total: page.total };
    },
    { order, maxRows: MAX_PAGE_SIZE, isVisible: useIsEventListed() },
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
