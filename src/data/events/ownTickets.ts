import { backendClient } from '../../core/backend/backendClient';
import { answerAs } from '../kit/cachedWays';
import type { Event } from '../records';
import type { Ticket } from './keptTickets';
import { normalizeEvent } from './normalizeEvent';

/**
 * Where the signed-in person is going, or whether to this event. Of what is held back a ticket is all that its guests
 * can read.
 */
export const askTickets = (eventId?: string) =>
  answerAs(backendClient.rpc('own_tickets', { p_event_id: eventId }), (rows) =>
    rows.map(({ events, ...rsvp }): Ticket => ({ rsvp, event: normalizeEvent(events as object) })),
  );

const FACTS = [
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
] as const;

/** What its ticket says of an event that is held back, also where all of it was read before. */
export const ticketFacts = (event: Event) =>
  Object.fromEntries(FACTS.map((name) => [name, event[name]])) as unknown as Event;
