import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { createSessionGuard } from '../../core/store/userSession';
import { requestTickets } from '../../data/events/door/ownTickets';
import type { Event, RsvpStatus } from '../../data/records';
import { eventStore } from '../../eventkit/eventStore';

/** Reads the user's RSVP and refreshes the number of free spots. Returns undefined if the request fails. */
export async function readOwnRsvp(eventId: string, userId: string) {
  const askedAt = Date.now();
  const isSameSession = createSessionGuard();
  const row = await callRead(
    'readAnswer',
    () =>
      backendClient
        .from('events')
        .select(
          'id, max_attendees, capacity, is_sold_out, going, event_rsvps(id, event_id, user_id, status, tier_id, created_at)',
        )
        .eq('id', eventId)
        .eq('event_rsvps.user_id', userId)
        .maybeSingle(),
    { attempts: 2 },
  );
  if (!isSameSession()) return undefined;
  if (row === null) {
    // For a suspended event, attendees can only read their ticket.
    const ticket = (await callRead('readAnswer', () => requestTickets(eventId), { attempts: 2 }))?.[0];
    return ticket && { tier_id: null, ...ticket.rsvp, status: 'going' };
  }
  if (!row) return undefined;
  const {
    event_rsvps: [rsvp],
    ...seats
  } = row;
  const status = rsvp?.status as RsvpStatus | undefined;
  eventStore.learn([seats as Event], askedAt, true);
  eventStore.updateViewerStatus(eventId, { rsvp: status && status !== 'cancelled' ? status : null }, askedAt);
  return rsvp ?? null;
}
