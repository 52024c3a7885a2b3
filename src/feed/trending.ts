import { backendClient } from '../core/backend/backendClient';
import { callRead } from '../core/backend/requests';
import type { Spot } from '../core/geo';
import { selectEvents } from '../data/events/feeds/eventQuery';
import { LEADING } from '../data/events/feeds/feedPage';
import { normalizeEvents } from '../data/events/normalizeEvent';
import type { TrendingItem } from '../data/ranking/trendingList';
import { AUTHOR_COLUMNS, EVENT_WITH_AUTHOR } from '../data/records';
import type { CardEvent } from '../eventkit/card/props';

/** Undefined when they could not be read. */
async function readEvents(ask: () => PromiseLike<any>) {
  const rows = (await callRead('Feed.trendingEvents', ask)) as object[] | undefined;
  return rows && normalizeEvents(rows);
}

const asTrending = (events?: CardEvent[]) => events?.map((event) => ({ ...event, _isTrending: true }));

const readAround = ({ lat, lon }: Spot) =>
  readEvents(() =>
    backendClient
      .rpc('popular_around', { p_lat: lat, p_lon: lon, p_limit: LEADING })
      .select(EVENT_WITH_AUTHOR),
  );

/**
 * The events that lead "For You": what trends around the viewer. Where nobody knows where that is, what trends
 * anywhere, else the most liked of all. Undefined when they could not be read.
 */
export async function loadTrendingEvents(rows: TrendingItem[], near: Spot | null) {
  if (near) return asTrending(await readAround(near));
  const select = () => selectEvents('*', { author: AUTHOR_COLUMNS });
  const ids = rows
    .slice(0, LEADING)
    .map(({ event_id }) => event_id)
    .filter(Boolean);
  if (ids.length) {
    const read = await readEvents(() => select().in('id', ids));
    const events = ids.flatMap((id) => read?.filter((event) => event.id === id) ?? []);
    if (events.length) return asTrending(events);
  }
  const liked = await readEvents(() => select().order('vibe_count', { ascending: false }).limit(LEADING));
  return liked?.map((event) => ({ ...event, _isTrending: (event.vibe_count || 0) > 0 }));
}
