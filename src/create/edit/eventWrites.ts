import { backendClient } from '../../core/backend/backendClient';
import { callStore, callWrite } from '../../core/backend/requests';
import type { Json } from '../../core/backend/schema';
import type { Event } from '../../data/records';
import type { WhichDates } from '../../eventkit/deleteEvent';

const PATIENCE = { baseMs: 400 };

/** Stores the whole change, or nothing of it. */
export const saveEvent = (id: string, columns: Partial<Event>) =>
  callWrite(
    `EditEventModal.save:${id}`,
    [() => backendClient.rpc('update_event', { p_event_id: id, p_payload: columns as Json })],
    PATIENCE,
  );

/** Calls a night off and tells its guests; "untold" when that alone failed, null when it still stands. */
export async function cancelEvent(id: string, userId: string, dates: WhichDates) {
  const told = await callStore(
    `EditEventModal.cancel:${id}`,
    [
      () =>
        backendClient.rpc('cancel_event', {
          p_event_id: id,
          p_caller_id: userId,
          p_only_this_date: dates === 'this',
        }),
    ],
    PATIENCE,
  );
  if (told === null) return null;
  return told < 0 ? 'untold' : 'told';
}
