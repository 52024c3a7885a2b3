import { backendClient } from '../../core/backend/backendClient';
import { callStore, callWrite } from '../../core/backend/requests';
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

/** Stores a tour, or what has changed about it. */
export const storeSeries = (series: Insert<'event_series'> & { id: string }) =>
  callWrite('storeSeries', [
    () => backendClient.from('event_series').upsert(series, { onConflict: 'id' }).select('id'),
  ]);
