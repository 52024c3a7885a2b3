import { EVENT_WITH_AUTHOR } from '../../records';
import { FIRST_PAGE_SIZE } from './pageRange';

/* Startup requests. The HTML page sends the same URLs before the app has loaded (`src/app/opening`). */

const select = EVENT_WITH_AUTHOR.replaceAll(' ', '');

/** Returns the request path for the event of a shared link. */
export const eventPath = (id: string) => `/rest/v1/events?${new URLSearchParams({ select, id: `eq.${id}` })}`;

/**
 * Returns the request path for the first events, from `day`. With a location, nearby events come first on each
 * day.
 */
export const firstEventsPath = (day: string, near?: { lat: unknown; lon: unknown } | null) =>
  `/rest/v1/rpc/upcoming_by_day?${new URLSearchParams({
    ...(near && { p_lat: String(near.lat), p_lon: String(near.lon) }),
    p_from: day,
    select,
    deleted_at: 'is.null',
    status: 'neq.cancelled',
    offset: '0',
    limit: String(FIRST_PAGE_SIZE),
  })}`;

/** Request for the trending events. */
export const TRENDING_ROWS = 8;
export const TRENDING_PATH = '/rest/v1/rpc/find_popular_spots';
export const TRENDING_BODY = JSON.stringify({ limit_count: TRENDING_ROWS });

/** Counts upcoming events that are hidden from signed-out users because of their age limit. */
export const AGE_LIMITED_PATH = '/rest/v1/rpc/age_limited_soon';
