import { useEffect, useEffectEvent, useState } from 'react';
import { useLatest } from '../core/hooks/useLatest';
import { TRENDING_ROWS } from '../data/events/openingRequests';
import { TrendingManager } from '../data/ranking/trendingManager';
import type { Event } from '../data/records';
import type { CardEvent } from '../eventkit/card/props';
import { loadTrendingEvents } from './trending';
import { eventsForViewer } from './viewer';

interface Given {
  userId: string | null;
  isReady: boolean;
  /** The ranked lists open with trending events; the others need the rows alone. */
  needsEvents: boolean;
}

/** What trends: the rows of the strip, and the events that lead the ranked lists. */
export function useTrending({ userId, isReady, needsEvents }: Given) {
  const [rows, setRows] = useState(() => TrendingManager.arrived(TRENDING_ROWS));
  const [events, setEvents] = useState<CardEvent[]>([]);
  const start = useLatest();

  const load = async () => {
    const isLatest = start();
    const next = await TrendingManager.fetch(TRENDING_ROWS);
    if (!isLatest()) return;
    if (next.length) setRows(next);
    if (!needsEvents) return;
    const leading = await loadTrendingEvents(next);
    const seen = await eventsForViewer(userId, leading);
    if (isLatest() && leading.length) setEvents(seen);
  };
  const onChange = useEffectEvent(load);
  useEffect(() => {
    if (isReady) void onChange();
  }, [isReady, userId, needsEvents]);

  return {
    rows,
    events,
    reload: load,
    patch: (id: string, change: (event: Event) => Partial<Event>) =>
      setEvents((before) =>
        before.some((event) => event.id === id)
          ? before.map((event) => (event.id === id ? { ...event, ...change(event) } : event))
          : before,
      ),
  };
}
