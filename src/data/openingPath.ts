import { AUTHOR_COLUMNS } from './records';

/**
 * Where the app asks for its first events, those since a day. The page itself asks there too, before the app's
 * code has come (`scripts/page.ts`), so that both have to write it alike.
 */
export const openingPath = (since: string) =>
  `/rest/v1/events?${new URLSearchParams({
    select: `*,profiles(${AUTHOR_COLUMNS.replaceAll(' ', '')})`,
    deleted_at: 'is.null',
    status: 'neq.cancelled',
    offset: '0',
    limit: '200',
    event_date: `gte.${since}`,
    order: 'event_date.asc,id.asc',
  })}`;

/** What trends, as the feed asks for it. */
export const TRENDING_ROWS = 8;
export const TRENDING_PATH = '/rest/v1/rpc/find_popular_spots';
export const trendingBody = JSON.stringify({ limit_count: TRENDING_ROWS });
