import { useEffect, useEffectEvent, useState } from 'react';
import { GeoUtils, spotOf } from '../../core/geo';
import { useLatest } from '../../core/hooks/useLatest';
import { storage } from '../../core/store/storage';
import { isInCategory } from '../../data/events/categoryFilters';
import { type ScoutFilter, ScoutManager } from '../../data/events/scoutManager';
import { isOver } from '../../data/events/whyClosed';
import type { Event } from '../../data/records';

import { isOff } from '../../eventkit/isOff';
import type { LoadState } from '../../ui/ListStates';

const KEPT = 'scout_events_v1';
const FRESH_MS = 600_000;

/** Whether an event that was heard of live belongs here; crews are known to the database alone. */
export function belongs(event: Event, { category, from, radiusKm, crewOnly }: ScoutFilter) {
  const spot = spotOf(event);
  if (crewOnly || !spot || isOff(event) || isOver(event) || !isInCategory(event, category)) return false;
  return !from || !radiusKm || GeoUtils.getDistance(from.lat, from.lon, spot.lat, spot.lon) <= radiusKm;
}

const isWhole = ({ category, radiusKm, crewOnly }: ScoutFilter) =>
  category === 'all' && !radiusKm && !crewOnly;

interface Kept {
  events: Event[];
  total?: number;
  ts: number;
}

async function readKept(): Promise<Kept | null> {
  const kept = await storage.getJson<Kept>(KEPT);
  if (!Array.isArray(kept?.events) || !(kept.ts > 0)) return null;
  const events = kept.events.filter((event) => event?.id && !isOver(event));
  return { ...kept, events };
}

interface Held {
  /** What the rows were asked for. */
  subject: string;
  state: LoadState;
  events: Event[];
  total: number;
}

/** The events that a filter finds, page by page, kept up with what happens meanwhile. */
export function useScoutList(filter: ScoutFilter, userId: string | null) {
  const { from, ...wanted } = filter;
  const kind = JSON.stringify([wanted, userId]);
  const subject = `${kind} ${JSON.stringify(from)}`;
  const [held, setHeld] = useState<Held>({ subject, state: 'loading', events: [], total: 0 });
  const start = useLatest();

  const load = async () => {
    const isLatest = start();
    // The former rows stay until there are others: nothing flashes.
    setHeld((now) => ({ ...now, state: 'loading' }));
    const kept = isWhole(filter) ? await readKept() : null;
    if (isLatest() && kept?.events.length && Date.now() - kept.ts < FRESH_MS)
      setHeld((now) =>
        now.events.length ? now : { ...now, events: kept.events, total: kept.total ?? kept.events.length },
      );
    const page = await ScoutManager.fetchPage(filter);
    if (!isLatest()) return;
    if (page) {
      setHeld({ subject, state: 'ready', ...page });
      if (isWhole(filter)) void storage.setJson(KEPT, { ...page, ts: Date.now() });
      return;
    }
    setHeld((now) => {
      if (now.subject === subject && now.events.length) return { ...now, state: 'error' };
      const events = kept?.events ?? [];
      return { subject, state: 'error', events, total: events.length };
    });
  };
  const onSubject = useEffectEvent(load);
  useEffect(() => void onSubject(), [subject]);

  const more = async () => {
    if (held.state !== 'ready' || held.events.length >= held.total) return;
    const isLatest = start();
    setHeld((now) => ({ ...now, state: 'loading' }));
    const page = await ScoutManager.fetchPage(filter, held.events.length);
    if (!isLatest()) return;
    setHeld((now) => {
      if (!page) return { ...now, state: 'error' };
      const known = new Set(now.events.map(({ id }) => id));
      const events = [...now.events, ...page.events.filter(({ id }) => !known.has(id))];
      // A page without news ends the list, whatever was counted.
      return { ...now, state: 'ready', events, total: page.events.length ? page.total : events.length };
    });
  };

  return {
    ...held,
    /** The rows are still those of another choice: their number says nothing about this one. */
    isFormer: !held.subject.startsWith(kind),
    reload: () => void load(),
    more: () => void more(),
    /** Somebody posted it just now. */
    add(event: Event) {
      setHeld((now) =>
        now.events.some(({ id }) => id === event.id)
          ? now
          : { ...now, events: [event, ...now.events], total: now.total + 1 },
      );
    },
    remove(eventId: string) {
      setHeld((now) => {
        const events = now.events.filter(({ id }) => id !== eventId);
        return events.length === now.events.length ? now : { ...now, events, total: now.total - 1 };
      });
    },
  };
}
