/*
 * Fills the trending strip and, when needsEvents is set, the cards for "For You". load publishes
 * the rows before it starts on the events, so the strip doesn't wait for the slower steps. It runs
 * when the hook is ready and its inputs change, on reload, and after a failed row request once the
 * device is online.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { useLatest } from '../core/hooks/useLatest';
import { TRENDING_ROWS } from '../data/events/feeds/openingRequests';
import { fetchTrending, getCachedTrending } from '../data/ranking/trendingList';
import { useWhenOnline } from '../device/network/useWhenOnline';
import { useViewerLocation } from '../device/place/viewerLocation';
import type { CardEvent } from '../eventkit/card/props';
import { eventStore, useIsEventListed } from '../eventkit/eventStore';
import { readEventsForViewer } from './visibleEvents';

const loadTrendingCode = () => import('./trendingEvents');

interface UseTrendingOptions {
  userId: string | null;
  isReady: boolean;
  /** "For You" also shows the trending events as cards. Other lists only need the strip's rows. */
  needsEvents: boolean;
}

/** Returns the rows of the trending strip and the events for "For You". */
export function useTrendingEvents({ userId, isReady, needsEvents }: UseTrendingOptions) {
  // Passed as a function so the cache is read on the first render only.
  const [rows, setRows] = useState(() => getCachedTrending(TRENDING_ROWS));
  const [events, setEvents] = useState<CardEvent[]>([]);
  const [failed, setFailed] = useState(false);
  const start = useLatest();
  const isListed = useIsEventListed();
  const location = useViewerLocation();

  const load = async () => {
    const isLatest = start();
    const next = await fetchTrending(TRENDING_ROWS);
    // Another load may have started during the request. Its result wins, and this one must not
    // touch the state.
    if (!isLatest()) return;
    setFailed(!next);
    if (!next) return;
    if (next.length) setRows(next);
    if (!needsEvents) return;
    const askedAt = Date.now();
    const code = await loadTrendingCode().catch(() => null);
    const leadingEvents = await code?.readTrendingEvents(next, location);
    if (!leadingEvents) return;
    eventStore.learn(leadingEvents, askedAt);
    const visibleEvents = await readEventsForViewer(userId, leadingEvents);
    // Checked again, since the import and both reads leave time for a change of user or location.
    if (isLatest()) setEvents(visibleEvents);
  };
  // Lets the effect call the current load without listing it as a dependency; load is a new
  // function on each render and would restart the effect every time.
  const onChange = useEffectEvent(load);
  useEffect(() => {
    if (isReady) void onChange();
  }, [isReady, userId, needsEvents, location]);

  useWhenOnline(() => {
    if (failed) void load();
  });

  return {
    rows: rows.filter(({ event_id, author_id }) => isListed({ id: event_id, author_id })),
    events: events.filter(isListed),
    /** True if the request failed and nothing is cached. */
    hasFailed: failed && !rows.length,
    reload: () => void load(),
  };
}
