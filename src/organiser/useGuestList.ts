import { useRef } from 'react';
import { usePause } from '../core/hooks/usePause';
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

/**
 * Everybody who answered, the newest first, page after page; `text` narrows it to a part of a username or a ticket's
 * reference, without signal among those who were read before. It hears who answers and who is let in.
 */
export function useGuestList(eventId: string, { text = '', status, shows }: Asked) {
  const part = usePause(text.trim());
  /** Before it was narrowed. */
  const all = useRef<ListedGuest[]>([]);
  const guests = usePages<ListedGuest>(
    `guests ${eventId} ${status}`,
    ({ size, after }) => GuestList.read(eventId, { text: part, status, size, after }),
    {
      part,
      size: PAGE,
      shows,
      kept: {
        read: (hasFailed) => (hasFailed ? all.current.filter(isFound(part)) : null),
        save: (rows) => {
          if (!part) all.current = rows;
        },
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
