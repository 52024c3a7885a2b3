import { storage } from '../../../core/store/storage';
import { eventStart } from '../../../core/time/time';
import type { Event, RSVP } from '../../records';
import { closedReason, isDoorClosed, isDoorOpen, isLongEvent } from '../eventHours';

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
interface OfflineTicket extends Ticket {
  text: string;
  keptAt?: number;
}

const isPastTicket = ({ event }: Ticket, now: number) => isDoorClosed(event, new Date(now));
const startTimeOf = ({ event }: Ticket) => eventStart(event)?.getTime() ?? Number.MAX_SAFE_INTEGER;

const UPCOMING_WINDOW_MS = 7 * 86_400_000;

/** Still ahead, or on, within a week. */
export const isUpcomingTicket = (ticket: Ticket, now = Date.now()) =>
  !isPastTicket(ticket, now) && startTimeOf(ticket) < now + UPCOMING_WINDOW_MS;

/** Guests go there now: not because a night may have got longer, nor to a market that lasts all month. */
const isDoorOpenNow = ({ event }: Ticket, now: number) =>
  isDoorOpen(event, new Date(now)) && !closedReason(event, new Date(now)) && !isLongEvent(event);

/** Begins with what is on, and what comes next; what is over follows, the latest first. */
export function sortByNextEvent<T extends Ticket>(tickets: T[], now = Date.now()): T[] {
  const upcoming = tickets
    .filter((ticket) => !isPastTicket(ticket, now))
    .sort(
      (a, b) =>
        Number(isDoorOpenNow(b, now)) - Number(isDoorOpenNow(a, now)) || startTimeOf(a) - startTimeOf(b),
    );
  const past = tickets
    .filter((ticket) => isPastTicket(ticket, now))
    .sort((a, b) => startTimeOf(b) - startTimeOf(a));
  return [...upcoming, ...past];
}

// A key each: several tickets are kept at once.
const ticketKeyPrefix = (userId: string) => `@zuzez_ticket_${userId}_`;
const ticketKey = (userId: string, eventId: string) => ticketKeyPrefix(userId) + eventId;

/** Tickets that this device has read: they open at the door without signal. */
export const OfflineTickets = {
  keep: (ticket: OfflineTicket) =>
    storage.setJson(ticketKey(ticket.rsvp.user_id, ticket.rsvp.event_id), { ...ticket, keptAt: Date.now() }),

  find: (userId: string, eventId: string) => storage.getJson<OfflineTicket>(ticketKey(userId, eventId)),

  /** The next event first. */
  async all(userId: string): Promise<Ticket[]> {
    const keys = await storage.keys(ticketKeyPrefix(userId));
    const savedTickets = await Promise.all(keys.map((key) => storage.getJson<OfflineTicket>(key)));
    return sortByNextEvent(savedTickets.filter((ticket) => ticket !== null));
  },

  drop: (userId: string, eventId: string) => storage.remove(ticketKey(userId, eventId)),

  /** Drops all but those of the given events, or all. Who asked for these at some time knows nothing of what was kept since. */
  async dropOthers(userId: string, eventIds: string[] = [], askedAt = Number.POSITIVE_INFINITY) {
    const retainedKeys = eventIds.map((eventId) => ticketKey(userId, eventId));
    for (const key of await storage.keys(ticketKeyPrefix(userId))) {
      if (retainedKeys.includes(key)) continue;
      const { keptAt = 0 } = (await storage.getJson<OfflineTicket>(key)) ?? {};
      if (keptAt < askedAt) await storage.remove(key);
    }
  },
};
