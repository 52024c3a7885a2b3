import { backendClient } from '../../core/backend/backendClient';
import { NETWORK_ERROR } from '../../core/backend/networkError';
import { callRead, callStore, callWrite } from '../../core/backend/requests';
import { messageOf } from '../../core/text/mask';
import { EVENT_WITH_AUTHOR, type Event, type Insert } from '../records';
import { normalizeEvent } from './normalizeEvent';

/**
 * Stores a new event and returns it with its author. The client-generated ID prevents duplicates on retry.
 * Throws the last backend error if nothing was stored.
 */
export async function insertOneEvent(row: Insert<'events'> & { id: string }): Promise<Event> {
  const { data, error } = await callStore('insertOneEvent', () =>
    backendClient.from('events').upsert(row, { onConflict: 'id' }).select(EVENT_WITH_AUTHOR).single(),
  );
  if (data) return normalizeEvent(data);
  throw new Error(error ? messageOf(error) : 'Could not save event');
}

/**
 * Returns whether the ID of a new event is taken by a different or deleted event. Throws if the request
 * fails.
 */
export async function isEventIdTaken({ id, title, event_date }: Insert<'events'> & { id: string }) {
  const existingEvent = await callRead('isEventIdTaken', () =>
    backendClient.from('events').select('title, event_date, deleted_at').eq('id', id).maybeSingle(),
  );
  if (existingEvent === undefined) throw new Error(NETWORK_ERROR);
  return (
    !!existingEvent &&
    (existingEvent.title !== title || existingEvent.event_date !== event_date || !!existingEvent.deleted_at)
  );
}

/** Creates or updates a tour. */
export const storeTour = (series: Insert<'event_series'> & { id: string }) =>
  callWrite('storeSeries', () =>
    backendClient.from('event_series').upsert(series, { onConflict: 'id' }).select('id'),
  );
