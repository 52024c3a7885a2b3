import { storage } from '../../../core/store/storage';
import { eventStart } from '../../../core/time/time';
import type { Event, RSVP } from '../../records';
import { isDoorOpen, isDoorShut, isLong, whyClosed } from '../eventHours';

/** A going answer and what it is for. */
export interface Ticket {
  rsvp: Pick<RSVP, 'id' | 'event_id' | 'user_id' | 'created_at'> &
    Partial<Pick<RSVP, 'tier_id'>> & {
      /** They are on the line-up, and pay nothing. */
      performs?: boolean;
    };
  event: Event;
  /** When that was asked for; missing when nobody knows. */
  readAt?: number;
}

/** With the text of its code. */
interface KeptTicket extends Ticket {
  text: string;
  keptAt?: number;
}

const isPast = ({ event }: Ticket, now: number) => isDoorShut(event, new Date(now));
const startOf = ({ event }: Ticket) => eventStart(event)?.getTime() ?? Number.MAX_SAFE_INTEGER;

const SOON_MS = 7 * 86_400_000;

/** Still ahead, or on, within a week. */
export const isSoon = (ticket: Ticket, now = Date.now()) =>
  !isPast(ticket, now) && startOf(ticket) < now + SOON_MS;

/** Guests go there now: not because a night may have got longer, nor to a market that lasts all month. */
const isOn = ({ event }: Ticket, now: number) =>
  isDoorOpen(event, new Date(now)) && !whyClosed(event, new Date(now)) && !isLong(event);

/** Begins with what is on, and what comes next; what is over follows, the latest first. */
export function nextFirst<T extends Ticket>(tickets: T[], now = Date.now()): T[] {
  const ahead = tickets
    .filter((ticket) => !isPast(ticket, now))
    .sort((a, b) => Number(isOn(b, now)) - Number(isOn(a, now)) || startOf(a) - startOf(b));
  const past = tickets.filter((ticket) => isPast(ticket, now)).sort((a, b) => startOf(b) - startOf(a));
  return [...ahead, ...past];
}

// A key each: several tickets are kept at once.
const keysOf = (userId: string) => `@zuzez_ticket_${userId}_`;
const keyOf = (userId: string, eventId: string) => keysOf(userId) + eventId;

/** Tickets that this device has read: they open at the door without signal. */
export const KeptTickets = {
  keep: (ticket: KeptTicket) =>
    storage.setJson(keyOf(ticket.rsvp.user_id, ticket.rsvp.event_id), { ...ticket, keptAt: Date.now() }),

  find: (userId: string, eventId: string) => storage.getJson<KeptTicket>(keyOf(userId, eventId)),

  /** The next event first. */
  async all(userId: string): Promise<Ticket[]> {
    const keys = await storage.keys(keysOf(userId));
    const kept = await Promise.all(keys.map((key) => storage.getJson<KeptTicket>(key)));
    return nextFirst(kept.filter((ticket) => ticket !== null));
  },

  drop: (userId: string, eventId: string) => storage.remove(keyOf(userId, eventId)),

  /** Drops all but those of the given events, or all. Who asked for these at some time knows nothing of what was kept since. */
  async dropOthers(userId: string, eventIds: string[] = [], askedAt = Number.POSITIVE_INFINITY) {
    const held = eventIds.map((eventId) => keyOf(userId, eventId));
    for (const key of await storage.keys(keysOf(userId))) {
      if (held.includes(key)) continue;
      const { keptAt = 0 } = (await storage.getJson<KeptTicket>(key)) ?? {};
      if (keptAt < askedAt) await storage.remove(key);
    }
  },
};
