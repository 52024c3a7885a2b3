import { backendClient } from '../core/backend/backendClient';
import { callRead } from '../core/backend/requests';
import type { LatLon } from '../core/geo';
import { selectEvents } from '../data/events/feeds/eventQuery';
import { LEADING_EVENT_COUNT } from '../data/events/feeds/feedPage';
import { normalizeEvents } from '../data/events/normalizeEvent';
import type { TrendingItem } from '../data/ranking/trendingList';
import { AUTHOR_COLUMNS, EVENT_WITH_AUTHOR } from '../data/records';
import type { CardEvent } from '../eventkit/card/props';

/** Sends the request and normalizes the returned events. Returns undefined if the request fails. */
async function readTrendingRows(sendRequest: () => PromiseLike<any>) {
  const rows = (await callRead('readTrendingEvents', sendRequest)) as object[] | undefined;
  return rows && normalizeEvents(rows);
}

const markAsTrending = (events?: CardEvent[]) => events?.map((event) => ({ ...event, _isTrending: true }));

const readPopularNearby = ({ lat, lon }: LatLon) =>
  readTrendingRows(() =>
    backendClient
      .rpc('popular_around', { p_lat: lat, p_lon: lon, p_limit: LEADING_EVENT_COUNT })
      .select(EVENT_WITH_AUTHOR),
  );

/**
 * Reads the events that "For You" starts with: popular ones nearby or, without a location, trending or else
 * the most liked ones. Returns undefined if the request fails.
 */
export async function readTrendingEvents(rows: TrendingItem[], location: LatLon | null) {
  if (location) return markAsTrending(await readPopularNearby(location));
  const select = () => selectEvents('*', { author: AUTHOR_COLUMNS });
  const ids = rows
    .slice(0, LEADING_EVENT_COUNT)
    .map(({ event_id }) => event_id)
    .filter(Boolean);
  if (ids.length) {
    const read = await readTrendingRows(() => select().in('id', ids));
    const events = ids.flatMap((id) => read?.filter((event) => event.id === id) ?? []);
    if (events.length) return markAsTrending(events);
  }
  const liked = await readTrendingRows(() =>
    select().order('vibe_count', { ascending: false }).limit(LEADING_EVENT_COUNT),
  );
  return liked?.map((event) => ({ ...event, _isTrending: (event.vibe_count || 0) > 0 }));
}
