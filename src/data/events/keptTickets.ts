import { storage } from '../../core/store/storage';
import type { Event, RSVP } from '../records';

/** A going answer and what it is for. */
export interface Ticket {
  rsvp: Pick<RSVP, 'id' | 'event_id' | 'user_id' | 'created_at'> & Partial<Pick<RSVP, 'tier_id'>>;
  event: Event;
}

/** With the text of its code. */
interface KeptTicket extends Ticket {
  text: string;
}

// A key each: several tickets are kept at once.
const keysOf = (userId: string) => `@zuzez_ticket_${userId}_`;
const keyOf = (userId: string, eventId: string) => keysOf(userId) + eventId;

/** Tickets that were shown on this device: they open at the door without signal. */
export const KeptTickets = {
  keep: (ticket: KeptTicket) => storage.setJson(keyOf(ticket.rsvp.user_id, ticket.rsvp.event_id), ticket),

  find: (userId: string, eventId: string) => storage.getJson<KeptTicket>(keyOf(userId, eventId)),

  /** The newest answer first. */
  async all(userId: string): Promise<Ticket[]> {
    const keys = await storage.keys(keysOf(userId));
    const kept = await Promise.all(keys.map((key) => storage.getJson<KeptTicket>(key)));
    return kept
      .filter((ticket) => ticket !== null)
      .sort((a, b) => b.rsvp.created_at.localeCompare(a.rsvp.created_at));
  },

  drop: (userId: string, eventId: string) => storage.remove(keyOf(userId, eventId)),

  /** Drops all but those of the given events, or all. */
  async dropOthers(userId: string, eventIds: string[] = []) {
    const held = eventIds.map((eventId) => keyOf(userId, eventId));
    for (const key of await storage.keys(keysOf(userId))) {
      if (!held.includes(key)) await storage.remove(key);
    }
  },
};
