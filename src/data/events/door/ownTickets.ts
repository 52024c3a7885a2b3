import { backendClient } from '../../../core/backend/backendClient';
import { mapResponse } from '../../kit/cachedReadWithFallback';
import type { Event } from '../../records';
import { normalizeEvent } from '../normalizeEvent';
import type { SavedTicket } from './offlineTickets';

/** A ticket, or a suspended event in the user's plans without a ticket. */
interface PlannedEvent extends SavedTicket {
  rsvp: SavedTicket['rsvp'] & { status: string };
}

/**
 * Requests the signed-in user's plans, or those for one event. Includes suspended events with an RSVP, a
 * performance or a carpool.
 */
export const requestPlannedEvents = (eventId?: string) =>
  mapResponse(backendClient.rpc('own_tickets', { p_event_id: eventId }), (rows) =>
    rows.map(({ events, code, ...rsvp }): PlannedEvent => {
      const event = normalizeEvent(events as object);
      return { rsvp, event: { ...event, has_ticket: rsvp.status === 'going' }, text: code };
    }),
  );

/** Requests the signed-in user's tickets. For suspended events, guests can read nothing else. */
export const requestTickets = (eventId?: string) =>
  mapResponse(requestPlannedEvents(eventId), (plans) => plans.filter(({ event }) => event.has_ticket));

const TICKET_EVENT_FIELDS = [
  'id',
  'title',
  'event_date',
  'event_time',
  'end_date',
  'end_time',
  'venue_name',
  'address',
  'city',
  'lat',
  'lon',
  'price',
  'rsvp_tiers',
  'status',
  'auto_hidden',
  'age_restriction',
  'min_age',
] as const;

/**
 * Returns the event fields shown on a ticket. For suspended events, all other fields must be hidden even if
 * they were loaded earlier.
 */
export const ticketEventOf = (event: Event) =>
  Object.fromEntries(TICKET_EVENT_FIELDS.map((name) => [name, event[name]])) as unknown as Event;
