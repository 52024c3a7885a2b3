/*
 * Loads trending rows first and, if asked to, the events behind them. Rows start from what has
 * already arrived, so there may be something to show before the request ends. A later call of load
 * outdates the earlier one, whose rows and events are then dropped. Both lists are kept unfiltered
 * and pass through the standing check on each render.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { useLatest } from '../core/hooks/useLatest';
import { TRENDING_ROWS } from '../data/events/feeds/openingRequests';
import { arrivedTrending, fetchTrending } from '../data/ranking/trendingList';
import { useBackOnline } from '../device/network/useBackOnline';
import { useViewerPlace } from '../device/place/viewerPlace';
import type { CardEvent } from '../eventkit/card/props';
import { eventStore, useStanding } from '../eventkit/eventStore';
import { eventsForViewer } from './viewer';

const leadingCode = () => import('./trending');

interface TrendingOptions {
  userId: string | null;
  isReady: boolean;
  /** "For You" opens with trending events; the others need the rows alone. */
  needsEvents: boolean;
}

/** What trends: the rows of the strip, and the events that lead "For You". */
export function useTrending({ userId, isReady, needsEvents }: TrendingOptions) {
  const [rows, setRows] = useState(() => arrivedTrending(TRENDING_ROWS));
  const [events, setEvents] = useState<CardEvent[]>([]);
  const [failed, setFailed] = useState(false);
  const start = useLatest();
  const stands = useStanding();
  const place = useViewerPlace();

  const load = async () => {
    const isLatest = start();
    const next = await fetchTrending(TRENDING_ROWS);
    if (!isLatest()) return;
    setFailed(!next);
    if (!next) return;
    // An empty answer is no failure, but it leaves the earlier rows in place.
    if (next.length) setRows(next);
    if (!needsEvents) return;
    // Taken before the import and the request, so the store is told when the events were asked
    // for, not when they came.
    const askedAt = Date.now();
    // If the code can't be loaded, null runs through the optional call below and load ends with
    // the rows alone.
    const code = await leadingCode().catch(() => null);
    const leading = await code?.loadTrendingEvents(next, place);
    if (!leading) return;
    eventStore.learn(leading, askedAt);
    const seen = await eventsForViewer(userId, leading);
    if (isLatest()) setEvents(seen);
  };
  const onChange = useEffectEvent(load);
  useEffect(() => {
    if (isReady) void onChange();
  }, [isReady, userId, needsEvents, place]);

  useBackOnline(() => {
    if (failed) void load();
  });

  return {
    rows: rows.filter(({ event_id, author_id }) => stands({ id: event_id, author_id })),
    events: events.filter(stands),
    /** Nothing can be said of what trends: it never came. */
    isMissing: failed && !rows.length,
    reload: () => void load(),
  };
}
