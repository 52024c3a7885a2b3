import { backendClient } from '../../../core/backend/backendClient';
import type { LatLon } from '../../../core/geo';
import { sanitizeSearch } from '../../../core/text/sanitizeSearch';
import type { DayRange } from './dayOrder';
import { parseSearchDay } from './parseSearchDay';

/** Longer lists do not fit into an address. */
const MAX_IDS = 100;

export interface FollowedHosts {
  /** Ids of the hosts that somebody follows. */
  ids: readonly string[];
  followerId: string;
}

/** What all of them are filtered by; the rows of a function can be only by what is selected of them. */
const FILTER_COLUMNS = ['deleted_at', 'status'];
const withFilterColumns = (columns: string) => {
  const names = columns.split(', ');
  return names.includes('*') ? columns : [...new Set([...names, ...FILTER_COLUMNS])].join(', ');
};

/** What a search looks among; the days count for lists by day. */
export interface EventFilter extends DayRange {
  kinds?: readonly string[] | null;
  freeOnly?: boolean;
  /** Only what the viewer hosts, whom they follow, or where they are going or may be. */
  whose?: 'mine' | 'followed' | 'answered';
}

export const eventFilterArgs = ({ kinds, freeOnly: free, whose }: EventFilter = {}) => ({
  p_wanted: { kinds: kinds ? [...kinds] : null, free: !!free, whose: whose ?? null },
});

interface SelectEventsOptions {
  /** Columns of the author to join; without them the events come alone. */
  author?: string;
  /** Only events of these hosts. */
  hosts?: FollowedHosts | null;
  /** Only events that hold this in title, description, venue or address. */
  text?: string;
  /** What such a search is narrowed to: thousands of better liked events may hold the same word. */
  wanted?: EventFilter;
  /** By day, and of each day first what lies around this place. */
  near?: LatLon | null;
  /** Without events that are over, also those that ended today. */
  isAhead?: boolean;
  /** Whoever asks for events by name, as for a tour's stops, gets all of them; lists leave out most of what new hosts bring. */
  isNamed?: boolean;
  /** Lists answer without: they would have to be read whole for it. */
  count?: 'estimated';
}

/** Events that are still on, neither deleted nor cancelled. */
export function selectEvents(
  columns: string,
  { author, hosts, text, wanted, near, isAhead, isNamed, count }: SelectEventsOptions = {},
) {
  const hasManyHosts = hosts && hosts.ids.length > MAX_IDS;
  const joinedColumns = [author, hasManyHosts && 'follows!follows_following_id_fkey!inner()']
    .filter(Boolean)
    .join(', ');
  // Nothing of hosts whom the follower may not read: the place in this list would say that it is theirs.
  const eventColumns = withFilterColumns(columns);
  const selection =
    joinedColumns || hosts
      ? `${eventColumns}, profiles${hosts ? '!inner' : ''}(${joinedColumns})`
      : eventColumns;
  const allEvents = () => backendClient.from('events').select(selection, { count });
  const listed = () =>
    near
      ? backendClient.rpc('events_near_first', { p_lat: near.lat, p_lon: near.lon }, { get: true })
      : backendClient.rpc(isAhead ? 'upcoming_events' : 'listed_events', undefined, { get: true });
  const events = text
    ? backendClient
        .rpc(
          'find_events',
          {
            p_text: text,
            p_day: parseSearchDay(text, new Date()),
            ...eventFilterArgs(wanted),
            p_from: wanted?.from ?? undefined,
            p_to: wanted?.to ?? undefined,
          },
          { count },
        )
        .select(selection)
    : hosts || isNamed
      ? allEvents()
      : listed().select(selection);
  const query = (events as ReturnType<typeof allEvents>).is('deleted_at', null).neq('status', 'cancelled');
  if (!hosts) return query;
  return hasManyHosts
    ? query.eq('profiles.follows.follower_id', hosts.followerId)
    : query.in('author_id', [...hosts.ids]);
}

/** Whom somebody follows, newest first; more ids than fit into an address are not listed in full. */
export const selectFollowedIds = (userId: string) =>
  backendClient
    .from('follows')
    .select('following_id')
    .eq('follower_id', userId)
    .order('created_at', { ascending: false })
    .limit(MAX_IDS + 1);

/** What was typed, ready to be looked for; empty when it holds nothing to look for. */
export const toSearchText = (text: string | null | undefined) =>
  sanitizeSearch(text) ? [...String(text).trim()].slice(0, 80).join('') : '';
