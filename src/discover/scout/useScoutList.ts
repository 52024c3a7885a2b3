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
/** Maximum number of events per request. */
const MAX_PAGE_SIZE = 100;

/**
 * Returns whether an event from a live update matches the filter. Always false with `crewOnly`, since only
 * the backend can check who is going.
 */
export function matchesScoutFilter(event: Event, { category, from, radiusKm, crewOnly }: ScoutFilter) {
  const spot = latLonOf(event);
  const matchesCategory = matchesCategories(event, categoriesOfChip(category));
  if (crewOnly || !spot || isEventUnavailable(event) || isOver(event, new Date()) || !matchesCategory)
    return false;
  return !from || !radiusKm || GeoUtils.getDistance(from.lat, from.lon, spot.lat, spot.lon) <= radiusKm;
}

/** Returns whether all filters have their initial values. */
const isDefaultFilter = ({ category, from, radiusKm, crewOnly }: ScoutFilter) =>
  category === 'all' && radiusKm === (from && DEFAULT_RADIUS_KM) && !crewOnly;

/** Saves the last events on this device. After ten minutes they are used only if the request fails. */
const cachedEvents: PersistedList<Event> = {
  async read(hasFailed) {
    const cached = await storage.getJson<{ events: Event[]; ts: number }>(CACHE_KEY);
    if (!Array.isArray(cached?.events) || !(cached.ts > 0)) return null;
    if (!hasFailed && Date.now() - cached.ts >= CACHE_TTL_MS) return null;
    return cached.events.filter((event) => event?.id && !isOver(event, new Date()));
  },
  save: (events, total) => void storage.setJson(CACHE_KEY, { events, total, ts: Date.now() }),
};

/** Returns the matching events page by page, with live updates. */
export function useScoutList(filter: ScoutFilter, userId: string | null) {
  const { from, ...otherFilters } = filter;
  const kind = JSON.stringify([otherFilters, userId]);
  const listKey = `${kind} ${JSON.stringify(from)}`;
  const list = usePages<Event>(
    'scout',
    async (pageRequest) => {
      const askedAt = Date.now();
      const page = await ScoutManager.fetchPage(filter, pageRequest.from, pageRequest.size);
      if (page) eventStore.learn(page.events, askedAt);
      return page && { rows: page.events, total: page.total };
    },
    {
      refetchKey: listKey,
      maxRows: MAX_PAGE_SIZE,
      isVisible: useIsEventListed(),
      persisted: isDefaultFilter(filter) ? cachedEvents : undefined,
    },
  );
  // The rows still belong to the previous filter, so their total is outdated.
  const isOutdated = !list.loadedKey?.startsWith(kind);
  return { ...list, isOutdated };
}
