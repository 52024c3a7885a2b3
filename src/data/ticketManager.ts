import { backendClient } from '../core/backendClient';
import { dataOf } from './dataOf';

/** Tickets for answers. All raise the backend's error. */
export const TicketManager = {
  /** The ticket's text is made by the backend, so that nobody can guess one. */
  reserveTicket: (eventId: string, userId: string, rsvpId: string) =>
    dataOf(
      backendClient
        .from('ticket_tokens')
        .insert({ event_id: eventId, user_id: userId, rsvp_id: rsvpId, token_str: '', used: false })
        .select()
        .single(),
    ),

  getMyTickets: (userId: string) =>
    dataOf(
      backendClient
        .from('ticket_tokens')
        .select('*, events(id, title, event_date, event_time, venue_name, cover_image, cover_url)')
        .eq('user_id', userId)
        .order('created_at', { ascending: false }),
    ),

  /** Takes a ticket at the door; one that was used before raises. */
  validateTicket: (token: string) =>
    dataOf(
      backendClient
        .from('ticket_tokens')
        .update({ used: true })
        .match({ token_str: token, used: false })
        .select()
        .single(),
    ),
};
