import { backendClient } from '../../../core/backend/backendClient';
import { mapResponse } from '../../kit/cachedReadWithFallback';
import type { Event } from '../../records';
import { normalizeEvent } from '../normalizeEvent';
import type { Ticket } from './offlineTickets';

/** A ticket, or what somebody can read of an event that is held back without one: where and when it is. */
interface PlannedEvent extends Ticket {
  rsvp: Ticket['rsvp'] & { status: string };
}

/** Where the signed-in person is going, or whether to this event; and of what is held back where they may go, perform or share a lift. */
export const requestPlannedEvents = (eventId?: string) =>
  mapResponse(backendClient.rpc('own_tickets', { p_event_id: eventId }), (rows) =>
    rows.map(({ events, ...rsvp }): PlannedEvent => {
      const event = normalizeEvent(events as object);
      return { rsvp, event: { ...event, has_ticket: rsvp.status === 'going' } };
    }),
  );

/** Of what is held back a ticket is all that its guests can read. */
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

/** What its ticket says of an event that is held back, also where all of it was read before. */
export const ticketEventOf = (event: Event) =>
  Object.fromEntries(TICKET_EVENT_FIELDS.map((name) => [name, event[name]])) as unknown as Event;
