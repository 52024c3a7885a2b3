import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import type { RsvpStatus } from '../../records';

/** Somebody who answered, by name, as the event's author and whoever works at its door see them. */
export interface GuestListEntry {
  /** Of the answer: `ticketReference` makes the ticket's reference of it. */
  id: string;
  user_id: string;
  username: string;
  /** Only for guests who go by their name. */
  display_name?: string | null;
  avatar_url: string | null;
  status: RsvpStatus;
  created_at: string;
  /** When they were let in. */
  checked_in_at: string | null;
  /** Of those who go by their name. */
  city: string | null;
}

interface GuestListRequest {
  /** A part of the username, or a whole reference. */
  text?: string;
  status?: RsvpStatus;
  size?: number;
  after?: GuestListEntry;
}

/** The backend answers no more at once. */
const MAX_PAGE_SIZE = 1000;

/**
 * Everybody who answered an event, the newest first: the door's lists, the CSV and the choice of a team read them here
 * (lists by `useGuestList`). Undefined when they could not be read.
 */
export const GuestList = {
  read: (eventId: string, { text, status, size = 50, after }: GuestListRequest = {}) =>
    callRead('GuestList.read', () =>
      backendClient.rpc('guest_list', {
        p_event_id: eventId,
        p_text: text,
        p_status: status,
        p_before: after?.created_at,
        p_after: after?.id,
        p_limit: size,
      }),
    ) as Promise<GuestListEntry[] | undefined>,

  /** `onPage` hears of all that were read so far. */
  async readAll(
    eventId: string,
    status?: RsvpStatus,
    onPage?: (all: GuestListEntry[], hasMore: boolean) => void,
  ): Promise<GuestListEntry[] | undefined> {
    const all: GuestListEntry[] = [];
    for (;;) {
      const page = await GuestList.read(eventId, { status, size: MAX_PAGE_SIZE, after: all.at(-1) });
      if (!page) return undefined;
      all.push(...page);
      const hasMore = page.length === MAX_PAGE_SIZE;
      onPage?.(all, hasMore);
      if (!hasMore) return all;
    }
  },
};
