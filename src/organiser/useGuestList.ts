import { useRef } from 'react';
import { usePause } from '../core/hooks/usePause';
import { forgetWithPerson } from '../core/store/personal';
import { isNamed } from '../core/text/isNamed';
import type { EventCounts } from '../data/events/eventCounts';
import { GuestList, type ListedGuest } from '../data/events/guestList';
import { ticketReference } from '../data/events/ticketCode';
import { usePages } from '../data/kit/usePages';
import type { RsvpStatus } from '../data/records';
import { useEventNews } from '../eventkit/useEventNews';

const PAGE = 50;
const answersIn = ({ going, maybe, not_going }: EventCounts) => going + maybe + not_going;

interface Asked {
  text?: string;
  status?: RsvpStatus;
  /** Whoever doesn't belong here is left out. */
  shows?: (guest: ListedGuest) => boolean;
}

/** As the backend finds them. */
const isFound = (text: string) => {
  const typed = text.toLowerCase().replace(/^[@#]/, '');
  return ({ id, username }: ListedGuest) =>
    isNamed([username], typed) || ticketReference(id) === ticketReference(typed);
};

/** What was read of each list before it was narrowed: whoever goes from the scanner to the names may have no signal. */
const readBefore = new Map<string, ListedGuest[]>();
forgetWithPerson(() => readBefore.clear());

/** Everybody, or the same people as a narrowed list has them now. */
function remember(list: string, rows: ListedGuest[], isWhole: boolean) {
  const now = new Map(rows.map((row) => [row.id, row]));
  readBefore.set(list, isWhole ? rows : (readBefore.get(list) ?? []).map((row) => now.get(row.id) ?? row));
}

/** Whoever was let in by their ticket is in for these lists too. */
export function rememberArrival(eventId: string, userId: string) {
  const checked_in_at = new Date().toISOString();
  for (const [list, rows] of readBefore)
    if (list.startsWith(`guests ${eventId} `))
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
  const list = `guests ${eventId} ${status}`;
  const guests = usePages<ListedGuest>(
    list,
    ({ size, after }) => GuestList.read(eventId, { text: part, status, size, after }),
    {
      part,
      size: PAGE,
      shows,
      kept: {
        read: () => readBefore.get(list)?.filter(isFound(part)),
        save: (rows) => remember(list, rows, !part),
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
