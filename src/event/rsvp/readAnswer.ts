import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { capacityStatus } from '../../data/events/capacityManager';

/** The places left at this moment and the person's own answer; undefined when they could not be read. */
export async function readAnswer(eventId: string, userId: string) {
  const row = await callRead('readAnswer', () =>
    backendClient
      .from('events')
      .select(
        'max_attendees, capacity, is_sold_out, going, event_rsvps(id, event_id, user_id, status, created_at)',
      )
      .eq('id', eventId)
      .eq('event_rsvps.user_id', userId)
      .maybeSingle(),
  );
  return row ? { places: capacityStatus(row), answer: row.event_rsvps[0] } : undefined;
}
