import { GeoUtils, spotOf } from '../../core/geo';
import { storage } from '../../core/store/storage';
import { isOver } from '../../data/events/eventHours';
import { kindsOfChip } from '../../data/events/feeds/filedUnder';
import { isOfKind } from '../../data/events/feeds/isOfKind';
import { type ScoutFilter, ScoutManager } from '../../data/events/feeds/scoutManager';
import { type Kept, usePages } from '../../data/kit/usePages';
import type { Event } from '../../data/records';
import { eventStore, useStanding } from '../../eventkit/eventStore';
import { isOff } from '../../eventkit/isOff';
import { FIRST_KM } from './scoutChoices';

const KEPT = 'scout_events_v1';
const FRESH_MS = 600_000;
/** The backend answers no more at once. */
const MOST = 100;

/** Whether an event that was heard of live belongs here; crews are known to the database alone. */
export function belongs(event: Event, { category, from, radiusKm, crewOnly }: ScoutFilter) {
  const spot = spotOf(event);
  const isWanted = isOfKind(event, kindsOfChip(category));
  if (crewOnly || !spot || isOff(event) || isOver(event, new Date()) || !isWanted) return false;
  return !from || !radiusKm || GeoUtils.getDistance(from.lat, from.lon, spot.lat, spot.lon) <= radiusKm;
}

/** As it is when somebody opens it. */
const isUnchanged = ({ category, from, radiusKm, crewOnly }: ScoutFilter) =>
  category === 'all' && radiusKm === (from && FIRST_KM) && !crewOnly;

/** What was around when somebody last looked; an hour later it is better than nothing. */
const kept: Kept<Event> = {
  async read(hasFailed) {
    const found = await storage.getJson<{ events: Event[]; ts: number }>(KEPT);
    if (!Array.isArray(found?.events) || !(found.ts > 0)) return null;
    if (!hasFailed && Date.now() - found.ts >= FRESH_MS) return null;
    return found.events.filter((event) => event?.id && !isOver(event, new Date()));
  },
  save: (events, total) => void storage.setJson(KEPT, { events, total, ts: Date.now() }),
};

/** The events that a filter finds, page by page, kept up with what happens meanwhile. */
export function useScoutList(filter: ScoutFilter, userId: string | null) {
  const { from, ...wanted } = filter;
  const kind = JSON.stringify([wanted, userId]);
  const part = `${kind} ${JSON.stringify(from)}`;
  const list = usePages<Event>(
    'scout',
    async (asked) => {
      const askedAt = Date.now();
      const page = await ScoutManager.fetchPage(filter, asked.from, asked.size);
      if (page) eventStore.learn(page.events, askedAt);
      return page && { rows: page.events, total: page.total };
    },
    { part, most: MOST, shows: useStanding(), kept: isUnchanged(filter) ? kept : undefined },
  );
  // The rows are still those of another choice: their number says nothing about this one.
  const isFormer = !list.part?.startsWith(kind);
  return { ...list, isFormer };
}
