import { backendClient } from '../../../core/backend/backendClient';
import type { LatLon } from '../../../core/geo';
import { sanitizeSearch } from '../../../core/text/sanitizeSearch';
import type { DayRange } from './dayOrder';
import { parseSearchDay } from './parseSearchDay';

/** More IDs would exceed the maximum URL length. */
const MAX_IDS = 100;

export interface FollowedHosts {
  /** IDs of the followed hosts. */
  ids: readonly string[];
  followerId: string;
}

/** Columns used by the filters below. PostgREST can filter RPC results only by selected columns. */
const FILTER_COLUMNS = ['deleted_at', 'status'];
const withFilterColumns = (columns: string) => {
  const names = columns.split(', ');
  return names.includes('*') ? columns : [...new Set([...names, ...FILTER_COLUMNS])].join(', ');
};

/** Filters of a search. The days also apply to lists by day. */
export interface EventFilter extends DayRange {
  kinds?: readonly string[] | null;
  freeOnly?: boolean;
  /** Only events that the viewer hosts, of followed hosts, or with the viewer's RSVP. */
  whose?: 'mine' | 'followed' | 'answered';
}

export const eventFilterArgs = ({ kinds, freeOnly: free, whose }: EventFilter = {}) => ({
  p_wanted: { kinds: kinds ? [...kinds] : null, free: !!free, whose: whose ?? null },
});

interface SelectEventsOptions {
  /** Columns of the author to join. */
  author?: string;
  /** Only events of these hosts. */
  hosts?: FollowedHosts | null;
  /** Searches title, description, venue and address. */
  text?: string;
  /**
   * Filters for a text search. The database applies them before its limit, which thousands of popular matches
   * would otherwise fill.
   */
  filter?: EventFilter;
  /** Lists the events that aren't over by day, starting with this one. Ignored for a text search. */
  byDayFrom?: string | null;
  /** With `byDayFrom`: lists events near this location first. */
  near?: LatLon | null;
  /** Includes all events, for direct requests such as a tour's stops. Lists omit most events of new hosts. */
  includesUnlisted?: boolean;
  /** Requests a total. Avoid it for lists: the database would have to read all rows. */
  count?: 'estimated';
}

/** Selects events that aren't deleted or cancelled. */
export function selectEvents(
  columns: string,
  { author, hosts, text, filter, byDayFrom, near, includesUnlisted, count }: SelectEventsOptions = {},
) {
  const hasManyHosts = hosts && hosts.ids.length > MAX_IDS;
  const joinedColumns = [author, hasManyHosts && 'follows!follows_following_id_fkey!inner()']
    .filter(Boolean)
    .join(', ');
  // The joined profile must be readable for the follower: otherwise this list would reveal the host of an
  // anonymous event.
  const eventColumns = withFilterColumns(columns);
  const selection =
    joinedColumns || hosts
      ? `${eventColumns}, profiles${hosts ? '!inner' : ''}(${joinedColumns})`
      : eventColumns;
  const allEvents = () => backendClient.from('events').select(selection, { count });
  const listed = () =>
    byDayFrom
      ? backendClient.rpc(
          'upcoming_by_day',
          { ...(near && { p_lat: near.lat, p_lon: near.lon }), p_from: byDayFrom },
          { get: true },
        )
      : backendClient.rpc('listed_events', undefined, { get: true });
  const events = text
    ? backendClient
        .rpc(
          'find_events',
          {
            p_text: text,
            p_day: parseSearchDay(text, new Date()),
            ...eventFilterArgs(filter),
            p_from: filter?.from ?? undefined,
            p_to: filter?.to ?? undefined,
          },
          { count },
        )
        .select(selection)
    : hosts || includesUnlisted
      ? allEvents()
      : listed().select(selection);
  const query = (events as ReturnType<typeof allEvents>).is('deleted_at', null).neq('status', 'cancelled');
  if (!hosts) return query;
  return hasManyHosts
    ? query.eq('profiles.follows.follower_id', hosts.followerId)
    : query.in('author_id', [...hosts.ids]);
}

/**
 * Selects the followed users, newest first. Returns one more than `MAX_IDS`, so that callers notice longer
 * lists.
 */
export const selectFollowedIds = (userId: string) =>
  backendClient
    .from('follows')
    .select('following_id')
    .eq('follower_id', userId)
    .order('created_at', { ascending: false })
    .limit(MAX_IDS + 1);

/** Returns the trimmed search text; empty if nothing searchable is left. */
export const toSearchText = (text: string | null | undefined) =>
  sanitizeSearch(text) ? [...String(text).trim()].slice(0, 80).join('') : '';
