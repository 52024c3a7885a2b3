import type { RSVP } from '../../records';

export type TicketRsvp = Pick<RSVP, 'id' | 'event_id' | 'user_id'>;

export const TICKET_URI_PREFIX = 'rararudezuz://';

/** Parses a scanned ticket code. Only the backend can verify its signature. */
export function parseTicketCode(text: string) {
  if (!text.startsWith(TICKET_URI_PREFIX)) return null;
  const [eventId, userId, rsvpId] = text.slice(TICKET_URI_PREFIX.length).split('/');
  return rsvpId === undefined ? null : { eventId, userId, rsvpId };
}

/** Short reference that guests can read out if the code can't be scanned. */
export const ticketReference = (rsvpId: string) => `Ref: ${rsvpId.slice(0, 8).toUpperCase()}`;
