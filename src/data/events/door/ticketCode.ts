import type { RSVP } from '../../records';

export type TicketRsvp = Pick<RSVP, 'id' | 'event_id' | 'user_id'>;

export const TICKET_URI_PREFIX = 'rararudezuz://';

/** Whose ticket for which event a scanned text says it is; the backend alone can tell by its signature. */
export function parseTicketCode(text: string) {
  if (!text.startsWith(TICKET_URI_PREFIX)) return null;
  const [eventId, userId, rsvpId] = text.slice(TICKET_URI_PREFIX.length).split('/');
  return rsvpId === undefined ? null : { eventId, userId, rsvpId };
}

/** What people read to each other when a code cannot be scanned. */
export const ticketReference = (rsvpId: string) => `Ref: ${rsvpId.slice(0, 8).toUpperCase()}`;
