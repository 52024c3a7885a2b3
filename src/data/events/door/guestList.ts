import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import type { RsvpStatus } from '../../records';

/** An RSVP as the event's author and door staff see it. */
export interface GuestListEntry {
  /** RSVP ID; `ticketReference` derives the ticket's reference from it. */
  id: string;
  user_id: string;
  username: string;
  /** Only for guests with a public name. */
  display_name?: string | null;
  avatar_url: string | null;
  status: RsvpStatus;
  created_at: string;
  /** Time of the check-in. */
  checked_in_at: string | null;
  /** Only for guests with a public name. */
  city: string | null;
}

interface GuestListRequest {
  /** Part of the username, or a complete ticket reference. */
  text?: string;
  status?: RsvpStatus;
  size?: number;
  after?: GuestListEntry;
}

/** Maximum page size of the backend. */
const MAX_PAGE_SIZE = 1000;

/**
 * Reads the RSVPs of an event, newest first; undefined if a request fails. Screens with a guest list use
 * `useGuestList`.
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

  /** Reads all pages; `onPage` receives the entries loaded so far. */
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
