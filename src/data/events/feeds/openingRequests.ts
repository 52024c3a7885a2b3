import { EVENT_WITH_AUTHOR } from '../../records';
import { FIRST_PAGE_SIZE } from './pageRange';

/*
 * What the app asks for when it opens. The page itself asks for it too, before the app's code has come
 * (`src/app/opening`), so that both have to write it alike.
 */

const select = EVENT_WITH_AUTHOR.replaceAll(' ', '');

/** The one event that a link leads to. */
export const eventPath = (id: string) => `/rest/v1/events?${new URLSearchParams({ select, id: `eq.${id}` })}`;

/**
 * The first events: what ends on a day or later. A festival may have begun earlier, but not before the other day. Where
 * it is known what lies near the viewer, each day begins with that.
 */
export const firstEventsPath = (
  day: string,
  earliest: string,
  near?: { lat: unknown; lon: unknown } | null,
) =>
  `/rest/v1/rpc/${near ? 'events_near_first' : 'upcoming_events'}?${new URLSearchParams({
    ...(near && { p_lat: String(near.lat), p_lon: String(near.lon) }),
    select,
    deleted_at: 'is.null',
    status: 'neq.cancelled',
    offset: '0',
    limit: String(FIRST_PAGE_SIZE),
    event_date: `gte.${earliest}`,
    ends_on: `gte.${day}`,
    ...(!near && { order: 'event_date.asc,stands_last.asc,event_time.asc,id.asc' }),
  })}`;

/** What trends. */
export const TRENDING_ROWS = 8;
export const TRENDING_PATH = '/rest/v1/rpc/find_popular_spots';
export const TRENDING_BODY = JSON.stringify({ limit_count: TRENDING_ROWS });

/** How many events of the next days have an age limit, which hides them from guests. */
export const AGE_LIMITED_PATH = '/rest/v1/rpc/age_limited_soon';
