import { backendClient } from '../../core/backend/backendClient';
import { callRead, callStore, callWrite } from '../../core/backend/requests';
import { messageOf } from '../../core/text/mask';
import { EVENT_WITH_AUTHOR, type Event, type Insert } from '../records';
import { normalizeEvent } from './normalizeEvent';

/**
 * Stores a new event with its whole row and answers it as lists show it. Its id was made on the device: sent
 * again after a lost answer it stays one event. Raises what the backend said last when nothing was stored.
 */
export async function insertOneEvent(row: Insert<'events'> & { id: string }): Promise<Event> {
  let refusal: unknown;
  const stored = await callStore(
    'insertOneEvent',
    [
      async () => {
        const answer = await backendClient
          .from('events')
          .upsert(row, { onConflict: 'id' })
          .select(EVENT_WITH_AUTHOR)
          .single();
        refusal = answer.error;
        return answer;
      },
    ],
    { baseMs: 500 },
  );
  if (stored) return normalizeEvent(stored);
  throw new Error(refusal ? messageOf(refusal) : 'Could not save event');
}

/** Whether the id of a new event already belongs to one of another name or day, or to one that was deleted. */
export async function isAnotherEvent({ id, title, event_date }: Insert<'events'> & { id: string }) {
  const stands = await callRead('isAnotherEvent', () =>
    backendClient.from('events').select('title, event_date, deleted_at').eq('id', id).maybeSingle(),
  );
  return !!stands && (stands.title !== title || stands.event_date !== event_date || !!stands.deleted_at);
}

/** Stores a tour, or what has changed about it. */
export const storeSeries = (series: Insert<'event_series'> & { id: string }) =>
  callWrite('storeSeries', [
    () => backendClient.from('event_series').upsert(series, { onConflict: 'id' }).select('id'),
  ]);
