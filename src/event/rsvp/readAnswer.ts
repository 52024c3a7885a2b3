import { backendClient } from '../../core/backend/backendClient';
import { readTwice } from '../../core/backend/requests';
import { samePerson } from '../../core/store/personal';
import { askTickets } from '../../data/events/door/ownTickets';
import type { Event, RsvpStatus } from '../../data/records';
import { eventStore } from '../../eventkit/eventStore';

/** Reads the places left at this moment; answers the person's own answer, or undefined when it could not be read. */
export async function readAnswer(eventId: string, userId: string) {
  const askedAt = Date.now();
  const isSame = samePerson();
  const row = await readTwice('readAnswer', () =>
    backendClient
      .from('events')
      .select(
        'id, max_attendees, capacity, is_sold_out, going, event_rsvps(id, event_id, user_id, status, tier_id, created_at)',
      )
      .eq('id', eventId)
      .eq('event_rsvps.user_id', userId)
      .maybeSingle(),
  );
  if (!isSame()) return undefined;
  if (row === null) {
    // Held back, its guests read their ticket alone.
    const ticket = (await readTwice('readAnswer', () => askTickets(eventId)))?.[0];
    return ticket && { tier_id: null, ...ticket.rsvp, status: 'going' };
  }
  if (!row) return undefined;
  const {
    event_rsvps: [rsvp],
    ...places
  } = row;
  const status = rsvp?.status as RsvpStatus | undefined;
  eventStore.learn([places as Event], askedAt, true);
  eventStore.learnMarks(eventId, { answer: status && status !== 'cancelled' ? status : null }, askedAt);
  return rsvp ?? null;
}
