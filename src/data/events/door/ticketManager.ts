import { backendClient } from '../../../core/backend/backendClient';
import { readWithRetry } from '../../../core/backend/requests';
import { dataOrThrow } from '../../kit/dataOrThrow';
import { isUpcomingTicket, OfflineTickets, sortByNextEvent, type Ticket } from './offlineTickets';
import { requestTickets } from './ownTickets';

/** Each shown ticket asks for its code. */
const MAX_TICKETS = 20;

/** Tickets for answers. Those that reserve, list and take tokens raise the backend's error. */
export const TicketManager = {
  /** The text inside the QR code, which only the backend can sign; null when it gives none. Kept once it was read. */
  async getTicketText({ rsvp, event, readAt = 0 }: Ticket): Promise<string | null> {
    const savedTicket = await OfflineTickets.find(rsvp.user_id, rsvp.event_id);
    const matchingTicket = savedTicket?.rsvp.id === rsvp.id ? savedTicket : null;
    const text =
      matchingTicket?.text ??
      (await readWithRetry('TicketManager.getTicketText', () =>
        backendClient.rpc('generate_ticket_token', { p_rsvp_id: rsvp.id }),
      ));
    if (!text) return null;
    // Without signal a screen may know less of the event than what lies here, unless that was read by a clock that was set back since.
    const { readAt: keptAt = 0 } = matchingTicket ?? {};
    if (readAt >= keptAt || keptAt > Date.now()) await OfflineTickets.keep({ rsvp, event, readAt, text });
    return text;
  },

  /** Where somebody is going, the next event first. Undefined when it could not be read. */
  async getGoing(userId: string): Promise<Ticket[] | undefined> {
    const readAt = Date.now();
    const read = await readWithRetry('TicketManager.getGoing', () => requestTickets());
    const tickets = read?.map((ticket) => ({ ...ticket, readAt }));
    if (!tickets) return undefined;
    const visibleTickets = sortByNextEvent(tickets).slice(0, MAX_TICKETS);
    void OfflineTickets.dropOthers(
      userId,
      visibleTickets.map(({ rsvp }) => rsvp.event_id),
      readAt,
    );
    return visibleTickets;
  },

  /** Lays by what is needed soon, also tickets that came from another device or with a place that was free again. */
  async keepSoon(userId: string, read?: Ticket[]): Promise<void> {
    const tickets = read ?? (await TicketManager.getGoing(userId)) ?? [];
    await Promise.all(tickets.filter((ticket) => isUpcomingTicket(ticket)).map(TicketManager.getTicketText));
  },

  /** The ticket's text is made by the backend, so that nobody can guess one. */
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

  /** Takes a ticket at the door; one that was used before raises. */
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
