import { useRef } from 'react';
import type { LatLon } from '../../core/geo';
import { type CalendarFilter, CalendarManager } from '../../data/events/feeds/calendarManager';
import { usePages } from '../../data/kit/usePages';
import type { Event } from '../../data/records';
import { viewerLocation } from '../../device/place/viewerLocation';
import { eventStore, useIsEventListed } from '../../eventkit/eventStore';
import { lineupSortKey } from './lineupDays';

/** Maximum number of events per request. */
const MAX_PAGE_SIZE = 100;

/**
 * Returns the events of some days, nearby ones first, with live updates. Sends no request if `filter` is
 * null.
 */
export function useDayEvents(filter: CalendarFilter | null) {
  /** Time used for sorting; it stays the same for all pages. */
  const sortedAt = useRef<Date | null>(null);
  /** Viewer's position when the first page was loaded. Later positions don't change the order. */
  const viewerPosition = useRef<LatLon | null>(null);
  const sortKey = (event: Event) =>
    lineupSortKey(event, sortedAt.current ?? new Date(), filter?.from ?? '', viewerPosition.current);
  const order = (a: Event, b: Event) => (sortKey(a) < sortKey(b) ? -1 : 1);
  const list = usePages<Event>(
    filter && JSON.stringify(filter),
    async ({ from, size }) => {
      if (!filter) return [];
      const askedAt = Date.now();
      const readAt = (from && sortedAt.current) || new Date(askedAt);
      sortedAt.current = readAt;
      if (!from) viewerPosition.current = await viewerLocation.whenLoaded();
      const page = await CalendarManager.fetchPage(filter, readAt, from, size, viewerPosition.current);
      if (page) eventStore.learn(page.events, askedAt);
      return page && { rows: page.events, total: page.total };
    },
    { order, maxRows: MAX_PAGE_SIZE, isVisible: useIsEventListed() },
  );
  const last = list.rows.at(-1);
  return {
    ...list,
    /**
     * Adds a new or changed event. A changed one is added only within the loaded part, since a later page
     * would contain it again.
     */
    add(event: Event, isNew: boolean) {
      if (isNew || !list.hasMore || (last && order(event, last) < 0)) list.add(event);
    },
  };
}
