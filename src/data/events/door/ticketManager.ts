import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import { dataOrThrow } from '../../kit/dataOrThrow';
import { isUpcomingTicket, OfflineTickets, type SavedTicket, sortByNextEvent } from './offlineTickets';
import { requestTickets } from './ownTickets';

/** Limited because each ticket shown requests its own code. */
const MAX_TICKETS = 20;

/**
 * Reads, reserves and validates tickets. `reserveTicket`, `getMyTickets` and `validateTicket` throw backend
 * errors.
 */
export const TicketManager = {
  /**
   * Returns the text of the QR code, which the backend signs; null if there is none. The text is cached after
   * the first read.
   */
  async getTicketText({ rsvp, event, readAt = 0, text: receivedText }: SavedTicket): Promise<string | null> {
    const savedTicket = await OfflineTickets.find(rsvp.user_id, rsvp.event_id);
    const matchingTicket = savedTicket?.rsvp.id === rsvp.id ? savedTicket : null;
    const text =
      matchingTicket?.text ??
      receivedText ??
      (await callRead(
        'TicketManager.getTicketText',
        () => backendClient.rpc('generate_ticket_token', { p_rsvp_id: rsvp.id }),
        { attempts: 2 },
      ));
    if (!text) return null;
    // Offline, a screen may have an older event than the stored ticket. Don't overwrite newer data, unless
    // its time is in the future because the device clock was wrong.
    const { readAt: cachedAt = 0 } = matchingTicket ?? {};
    if (readAt >= cachedAt || cachedAt > Date.now()) await OfflineTickets.save({ rsvp, event, readAt, text });
    return text;
  },

  /** Returns the user's tickets, next event first; undefined if the request fails. */
  async getGoing(userId: string): Promise<SavedTicket[] | undefined> {
    const readAt = Date.now();
    const read = await callRead('TicketManager.getGoing', () => requestTickets(), { attempts: 2 });
    const tickets = read?.map((ticket) => ({ ...ticket, readAt }));
    if (!tickets) return undefined;
    const visibleTickets = sortByNextEvent(tickets).slice(0, MAX_TICKETS);
    void OfflineTickets.removeOthers(
      userId,
      visibleTickets.map(({ rsvp }) => rsvp.event_id),
      readAt,
    );
    return visibleTickets;
  },

  /** Saves upcoming tickets for offline use, including those from other devices and from the waitlist. */
  async cacheUpcoming(userId: string, read?: SavedTicket[]): Promise<void> {
    const tickets = read ?? (await TicketManager.getGoing(userId)) ?? [];
    await Promise.all(tickets.filter((ticket) => isUpcomingTicket(ticket)).map(TicketManager.getTicketText));
  },

  /** The backend generates the ticket text, so that it can't be guessed. */
  reserveTicket: (eventId: string, userId: string, rsvpId: string) =>
    dataOrThrow(
      backendClient
        .from('ticket_tokens')
        .insert({ event_id: eventId, user_id: userId, rsvp_id: rsvpId, token_str: '', used: false })
        .select()
        .single(),
    ),

  getMyTickets: (userId: string) =>
    dataOrThrow(
      backendClient
        .from('ticket_tokens')
        .select(
          '*, events(id, title, event_date, event_time, venue_name, address, city, cover_image, cover_url)',
        )
        .eq('user_id', userId)
        .order('created_at', { ascending: false }),
    ),

  /** Marks a ticket as used. Throws if it was used before. */
  validateTicket: (token: string) =>
    dataOrThrow(
      backendClient
        .from('ticket_tokens')
        .update({ used: true })
        .match({ token_str: token, used: false })
        .select()
        .single(),
    ),
};
