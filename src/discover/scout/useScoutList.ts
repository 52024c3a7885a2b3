import { GeoUtils, latLonOf } from '../../core/geo';
import { storage } from '../../core/store/storage';
import { isOver } from '../../data/events/eventHours';
import { categoriesOfChip } from '../../data/events/feeds/categoryAliases';
import { matchesCategories } from '../../data/events/feeds/matchesCategories';
import { type ScoutFilter, ScoutManager } from '../../data/events/feeds/scoutManager';
import { type PersistedList, usePages } from '../../data/kit/usePages';
import type { Event } from '../../data/records';
import { isEventUnavailable } from '../../eventkit/eventAvailability';
import { eventStore, useIsEventListed } from '../../eventkit/eventStore';
import { DEFAULT_RADIUS_KM } from './scoutOptions';

const CACHE_KEY = 'scout_events_v1';
const CACHE_TTL_MS = 600_000;
/** The backend answers no more at once. */
const MAX_PAGE_SIZE = 100;

/** Whether an event that was heard of live belongs here; crews are known to the database alone. */
export function matchesScoutFilter(event: Event, { category, from, radiusKm, crewOnly }: ScoutFilter) {
  const spot = latLonOf(event);
  const isWanted = matchesCategories(event, categoriesOfChip(category));
  if (crewOnly || !spot || isEventUnavailable(event) || isOver(event, new Date()) || !isWanted) return false;
  return !from || !radiusKm || GeoUtils.getDistance(from.lat, from.lon, spot.lat, spot.lon) <= radiusKm;
}

/** As it is when somebody opens it. */
const isDefaultFilter = ({ category, from, radiusKm, crewOnly }: ScoutFilter) =>
  category === 'all' && radiusKm === (from && DEFAULT_RADIUS_KM) && !crewOnly;

/** What was around when somebody last looked; an hour later it is better than nothing. */
const cachedEvents: PersistedList<Event> = {
  async read(hasFailed) {
    const cached = await storage.getJson<{ events: Event[]; ts: number }>(CACHE_KEY);
    if (!Array.isArray(cached?.events) || !(cached.ts > 0)) return null;
    if (!hasFailed && Date.now() - cached.ts >= CACHE_TTL_MS) return null;
    return cached.events.filter((event) => event?.id && !isOver(event, new Date()));
  },
  save: (events, total) => void storage.setJson(CACHE_KEY, { events, total, ts: Date.now() }),
};

/** The events that a filter finds, page by page, kept up with what happens meanwhile. */
export function useScoutList(filter: ScoutFilter, userId: string | null) {
  const { from, ...otherFilters } = filter;
  const kind = JSON.stringify([otherFilters, userId]);
  const part = `${kind} ${JSON.stringify(from)}`;
  const list = usePages<Event>(
    'scout',
    async (pageRequest) => {
      const askedAt = Date.now();
      const page = await ScoutManager.fetchPage(filter, pageRequest.from, pageRequest.size);
      if (page) eventStore.learn(page.events, askedAt);
      return page && { rows: page.events, total: page.total };
    },
    {
      part,
      maxRows: MAX_PAGE_SIZE,
      isVisible: useIsEventListed(),
      persisted: isDefaultFilter(filter) ? cachedEvents : undefined,
    },
  );
  // The rows are still those of another choice: their number says nothing about this one.
  const isFormer = !list.part?.startsWith(kind);
  return { ...list, isFormer };
}
