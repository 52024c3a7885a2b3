import { storage } from '../../../core/store/storage';
import { eventStart } from '../../../core/time/time';
import type { Event, RSVP } from '../../records';
import { closedReason, isDoorClosed, isDoorOpen, isLongEvent } from '../eventHours';

/** A "going" RSVP with its event. */
export interface SavedTicket {
  rsvp: Pick<RSVP, 'id' | 'event_id' | 'user_id' | 'created_at'> &
    Partial<Pick<RSVP, 'tier_id'>> & {
      /** The guest performs at the event and pays nothing. */
      performs?: boolean;
    };
  event: Event;
  /** Time of the request; missing if unknown. */
  readAt?: number;
  /** Text of the QR code, if it was read with the ticket. */
  text?: string | null;
}

interface OfflineTicket extends SavedTicket {
  text: string;
  keptAt?: number;
}

const isPastTicket = ({ event }: SavedTicket, now: number) => isDoorClosed(event, new Date(now));
const startTimeOf = ({ event }: SavedTicket) => eventStart(event)?.getTime() ?? Number.MAX_SAFE_INTEGER;

const UPCOMING_WINDOW_MS = 7 * 86_400_000;

/** Returns whether the event is running or starts within a week. */
export const isUpcomingTicket = (ticket: SavedTicket, now = Date.now()) =>
  !isPastTicket(ticket, now) && startTimeOf(ticket) < now + UPCOMING_WINDOW_MS;

/**
 * Returns whether guests can enter now. False after the planned end and for events of more than three days.
 */
const isDoorOpenNow = ({ event }: SavedTicket, now: number) =>
  isDoorOpen(event, new Date(now)) && !closedReason(event, new Date(now)) && !isLongEvent(event);

/** Sorts tickets: current events, upcoming ones, then past ones from the latest. */
export function sortByNextEvent<T extends SavedTicket>(tickets: T[], now = Date.now()): T[] {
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

// Each ticket has its own storage key, because several are written at the same time.
const ticketKeyPrefix = (userId: string) => `@zuzez_ticket_${userId}_`;
const ticketKey = (userId: string, eventId: string) => ticketKeyPrefix(userId) + eventId;

/** Tickets stored on the device, so that they open at the door without signal. */
export const OfflineTickets = {
  save: (ticket: OfflineTicket) =>
    storage.setJson(ticketKey(ticket.rsvp.user_id, ticket.rsvp.event_id), { ...ticket, keptAt: Date.now() }),

  find: (userId: string, eventId: string) => storage.getJson<OfflineTicket>(ticketKey(userId, eventId)),

  /** Returns the tickets sorted by `sortByNextEvent`. */
  async all(userId: string): Promise<SavedTicket[]> {
    const keys = await storage.keys(ticketKeyPrefix(userId));
    const savedTickets = await Promise.all(keys.map((key) => storage.getJson<OfflineTicket>(key)));
    return sortByNextEvent(savedTickets.filter((ticket) => ticket !== null));
  },

  remove: (userId: string, eventId: string) => storage.remove(ticketKey(userId, eventId)),

  /**
   * Removes tickets of all other events. Tickets saved after `requestedAt` stay, because the list may not
   * include them yet.
   */
  async removeOthers(userId: string, eventIds: string[] = [], requestedAt = Number.POSITIVE_INFINITY) {
    const retainedKeys = eventIds.map((eventId) => ticketKey(userId, eventId));
    for (const key of await storage.keys(ticketKeyPrefix(userId))) {
      if (retainedKeys.includes(key)) continue;
      const { keptAt = 0 } = (await storage.getJson<OfflineTicket>(key)) ?? {};
      if (keptAt < requestedAt) await storage.remove(key);
    }
  },
};
