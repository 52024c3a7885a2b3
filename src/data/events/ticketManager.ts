import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { dataOf } from '../kit/dataOf';
import { normalizeEvent } from './normalizeEvent';
import { type TicketAnswer, ticketCode } from './ticketCode';

const WITH_EVENT =
  '*, events(id, title, event_date, event_time, venue_name, status, poster_mode, media, media_urls, cover_url, image_url, cover_image)';

/** Tickets for answers. Those that reserve, list and take tokens raise the backend's error. */
export const TicketManager = {
  /** The text inside the QR code: the one that the backend signs, or the plain one when it gives none. */
  async getTicketText(answer: TicketAnswer): Promise<string> {
    const signed = await callRead('TicketManager.getTicketText', () =>
      backendClient.rpc('generate_ticket_token', { p_rsvp_id: answer.id }),
    );
    return signed || ticketCode(answer);
  },

  /** Where somebody is going: the 20 newest answers, each with its event. Undefined when they could not be read. */
  async getGoing(userId: string) {
    const rows = await callRead('TicketManager.getGoing', () =>
      backendClient
        .from('event_rsvps')
        .select(WITH_EVENT)
        .match({ user_id: userId, status: 'going' })
        .order('created_at', { ascending: false })
        .limit(20),
    );
    return rows?.map(({ events, ...rsvp }) => ({ rsvp, event: normalizeEvent(events) }));
  },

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
