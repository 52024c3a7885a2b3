import { callRead } from '../core/backend/requests';
import { selectEvents } from '../data/events/eventQuery';
import { normalizeEvents } from '../data/events/normalizeEvent';
import type { TrendingItem } from '../data/ranking/trendingManager';
import { AUTHOR_COLUMNS } from '../data/records';
import type { CardEvent } from '../eventkit/card/props';

const LEADING = 5;

const readEvents = async (narrow: (query: ReturnType<typeof selectEvents>) => PromiseLike<any>) =>
  normalizeEvents(
    (await callRead('Feed.trendingEvents', () => narrow(selectEvents('*', { author: AUTHOR_COLUMNS })))) as
      | object[]
      | undefined,
  );

/** The events that lead the ranked lists: those that trend, else the most liked of all. */
export async function loadTrendingEvents(rows: TrendingItem[]): Promise<CardEvent[]> {
  const ids = rows
    .slice(0, LEADING)
    .map(({ event_id }) => event_id)
    .filter(Boolean);
  if (ids.length) {
    const read = await readEvents((query) => query.in('id', ids));
    const events = ids.flatMap((id) => read.filter((event) => event.id === id));
    if (events.length) return events.map((event) => ({ ...event, _isTrending: true }));
  }
  const liked = await readEvents((query) => query.order('vibe_count', { ascending: false }).limit(LEADING));
  return liked.map((event) => ({ ...event, _isTrending: (event.vibe_count || 0) > 0 }));
}
