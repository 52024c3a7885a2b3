import { useRef, useState } from 'react';
import { useDebouncedValue } from '../core/hooks/useDebouncedValue';
import { createSessionGuard, onSignOut } from '../core/store/userSession';
import { matchesName } from '../core/text/matchesName';
import { GuestList, type GuestListEntry } from '../data/events/door/guestList';
import { ticketReference } from '../data/events/door/ticketCode';
import type { EventCounts } from '../data/events/eventCounts';
import { usePages } from '../data/kit/usePages';
import { useRead } from '../data/kit/useRead';
import type { RsvpStatus } from '../data/records';
import { useEventBroadcasts } from '../eventkit/useEventBroadcasts';

const PAGE_SIZE = 50;
/**
 * Maximum number of cached guests shown offline: all shown rows are refetched when online. Larger lists are
 * searched by name.
 */
const MAX_CACHED_GUESTS = 200;
const rsvpCountOf = ({ going, maybe, not_going }: EventCounts) => going + maybe + not_going;

interface GuestListOptions {
  text?: string;
  status?: RsvpStatus;
  /** Filters the displayed guests. */
  filter?: (guest: GuestListEntry) => boolean;
}

/** Matches like the backend function `guest_list`. */
const matchesSearch = (text: string) => {
  const searchText = text
    .toLowerCase()
    .replace(/^ref:\s*/, '')
    .replace(/^[@#]/, '');
  return ({ id, username }: GuestListEntry) =>
    matchesName([username], searchText) || ticketReference(id) === ticketReference(searchText);
};

const cacheKeyPrefix = (eventId: string) => `guests ${eventId} `;
const cacheKeyOf = (eventId: string, status?: RsvpStatus) => cacheKeyPrefix(eventId) + status;

/**
 * Unfiltered lists by event and status. Door staff may be offline when they switch from the scanner to the
 * names.
 */
const cachedLists = new Map<string, GuestListEntry[]>();
onSignOut(() => cachedLists.clear());

/**
 * Caches loaded guests and keeps the cached ones of later pages. Search results only update guests that are
 * already cached.
 */
function cacheGuests(list: string, rows: GuestListEntry[], { isNarrowed = false, hasMore = false }) {
  const now = new Map(rows.map((row) => [row.id, row]));
  const before = cachedLists.get(list) ?? [];
  const last = rows.at(-1);
  const isOnLaterPage = (row: GuestListEntry) =>
    !!last && !now.has(row.id) && row.created_at <= last.created_at;
  cachedLists.set(
    list,
    isNarrowed
      ? before.map((row) => now.get(row.id) ?? row)
      : [...rows, ...(hasMore ? before.filter(isOnLaterPage) : [])],
  );
}

/** Prefetches all guests who are going once a check-in tab is open, because the connection may fail later. */
export function usePrefetchGuestNames(eventId: string, isAtDoor: boolean) {
  const [wasAtDoor, setWasAtDoor] = useState(isAtDoor);
  if (isAtDoor && !wasAtDoor) setWasAtDoor(true);
  const read = async () => {
    if (!wasAtDoor) return true;
    const isSame = createSessionGuard();
    const all = await GuestList.readAll(eventId, 'going', (rows, hasMore) => {
      if (isSame()) cacheGuests(cacheKeyOf(eventId, 'going'), rows, { hasMore });
    });
    return all && true;
  };
  useRead(`names ${eventId}`, read, String(wasAtDoor));
}

/** Removes the cached guest names after the user has left the team. */
export function clearCachedGuests(eventId: string) {
  for (const list of cachedLists.keys())
    if (list.startsWith(cacheKeyPrefix(eventId))) cachedLists.delete(list);
}

/** Updates the cached lists after a check-in, or with null after it was undone. */
export function updateCachedCheckIn(eventId: string, userId: string, checked_in_at: string | null) {
  for (const [list, rows] of cachedLists)
    if (list.startsWith(cacheKeyPrefix(eventId)))
      cachedLists.set(
        list,
        rows.map((row) => (row.user_id === userId ? { ...row, checked_in_at } : row)),
      );
}

/**
 * RSVPs of an event, newest first, paged and updated live. `text` filters by username or ticket reference;
 * offline it searches the cache.
 */
export function useGuestList(eventId: string, { text = '', status, filter }: GuestListOptions) {
  const debouncedText = useDebouncedValue(text.trim());
  const list = cacheKeyOf(eventId, status);
  const guests = usePages<GuestListEntry>(
    list,
    ({ size, after }) => GuestList.read(eventId, { text: debouncedText, status, size, after }),
    {
      refetchKey: debouncedText,
      size: PAGE_SIZE,
      isVisible: filter,
      persisted: {
        read: () => cachedLists.get(list)?.filter(matchesSearch(debouncedText)).slice(0, MAX_CACHED_GUESTS),
        save: (rows, total) =>
          cacheGuests(list, rows, { isNarrowed: debouncedText !== '', hasMore: total > rows.length }),
      },
    },
  );
  const lastRsvpCount = useRef<number>(undefined);
  useEventBroadcasts(eventId, 'door', guests.reload);
  useEventBroadcasts(eventId, 'counts', guests.reload, (counts) => {
    const isSame = rsvpCountOf(counts) === lastRsvpCount.current;
    lastRsvpCount.current = rsvpCountOf(counts);
    return isSame;
  });
  return guests;
}
