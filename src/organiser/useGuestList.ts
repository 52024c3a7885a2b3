import { useRef, useState } from 'react';
import { usePause } from '../core/hooks/usePause';
import { forgetWithPerson, samePerson } from '../core/store/personal';
import { isNamed } from '../core/text/isNamed';
import { GuestList, type ListedGuest } from '../data/events/door/guestList';
import { ticketReference } from '../data/events/door/ticketCode';
import type { EventCounts } from '../data/events/eventCounts';
import { usePages } from '../data/kit/usePages';
import { useRead } from '../data/kit/useRead';
import type { RsvpStatus } from '../data/records';
import { useEventNews } from '../eventkit/useEventNews';

const PAGE = 50;
/** So many stand there without signal, and are read anew with it: of thousands, the others are found by name. */
const MOST_KEPT = 200;
const answersIn = ({ going, maybe, not_going }: EventCounts) => going + maybe + not_going;

interface Asked {
  text?: string;
  status?: RsvpStatus;
  /** Whoever doesn't belong here is left out. */
  shows?: (guest: ListedGuest) => boolean;
}

/** As the backend finds them. */
const isFound = (text: string) => {
  const typed = text
    .toLowerCase()
    .replace(/^ref:\s*/, '')
    .replace(/^[@#]/, '');
  return ({ id, username }: ListedGuest) =>
    isNamed([username], typed) || ticketReference(id) === ticketReference(typed);
};

const listsOf = (eventId: string) => `guests ${eventId} `;
const listOf = (eventId: string, status?: RsvpStatus) => listsOf(eventId) + status;

/** What was read of each list before it was narrowed: whoever goes from the scanner to the names may have no signal. */
const readBefore = new Map<string, ListedGuest[]>();
forgetWithPerson(() => readBefore.clear());

/** A list's beginning as it is now, and whoever is known to follow; of a narrowed one the same people as they are now. */
function remember(list: string, rows: ListedGuest[], { isNarrowed = false, hasMore = false }) {
  const now = new Map(rows.map((row) => [row.id, row]));
  const before = readBefore.get(list) ?? [];
  const last = rows.at(-1);
  const follows = (row: ListedGuest) => !!last && !now.has(row.id) && row.created_at <= last.created_at;
  readBefore.set(
    list,
    isNarrowed
      ? before.map((row) => now.get(row.id) ?? row)
      : [...rows, ...(hasMore ? before.filter(follows) : [])],
  );
}

/** Reads once who is going, from when somebody stands at the door: they may look for a name only after the signal has gone. */
export function useNamesAhead(eventId: string, isAtDoor: boolean) {
  const [wasAtDoor, setWasAtDoor] = useState(isAtDoor);
  if (isAtDoor && !wasAtDoor) setWasAtDoor(true);
  const read = async () => {
    if (!wasAtDoor) return true;
    const isSame = samePerson();
    const all = await GuestList.readAll(eventId, 'going', (rows, hasMore) => {
      if (isSame()) remember(listOf(eventId, 'going'), rows, { hasMore });
    });
    return all && true;
  };
  useRead(`names ${eventId}`, read, String(wasAtDoor));
}

/** Whoever is no longer on the team keeps none of its guests' names. */
export function forgetGuests(eventId: string) {
  for (const list of readBefore.keys()) if (list.startsWith(listsOf(eventId))) readBefore.delete(list);
}

/** Updates the cached lists after a check-in, or with null after it was undone. */
export function rememberCheckIn(eventId: string, userId: string, checked_in_at: string | null) {
  for (const [list, rows] of readBefore)
    if (list.startsWith(listsOf(eventId)))
      readBefore.set(
        list,
        rows.map((row) => (row.user_id === userId ? { ...row, checked_in_at } : row)),
      );
}

/**
 * Everybody who answered, the newest first, page after page; `text` narrows it to a part of a username or a ticket's
 * reference, without signal among those who were read before. It hears who answers and who is let in.
 */
export function useGuestList(eventId: string, { text = '', status, shows }: Asked) {
  const part = usePause(text.trim());
  const list = listOf(eventId, status);
  const guests = usePages<ListedGuest>(
    list,
    ({ size, after }) => GuestList.read(eventId, { text: part, status, size, after }),
    {
      part,
      size: PAGE,
      shows,
      kept: {
        read: () => readBefore.get(list)?.filter(isFound(part)).slice(0, MOST_KEPT),
        save: (rows, total) =>
          remember(list, rows, { isNarrowed: part !== '', hasMore: total > rows.length }),
      },
    },
  );
  const answers = useRef<number>(undefined);
  useEventNews(eventId, 'door', guests.reload);
  useEventNews(eventId, 'counts', guests.reload, (counts) => {
    const isSame = answersIn(counts) === answers.current;
    answers.current = answersIn(counts);
    return isSame;
  });
  return guests;
}
