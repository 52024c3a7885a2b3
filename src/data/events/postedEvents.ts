import { backendClient } from '../../core/backend/backendClient';
import { NETWORK_ERROR } from '../../core/backend/networkError';
import { callRead, callStore, callWrite } from '../../core/backend/requests';
import { messageOf } from '../../core/text/mask';
import { EVENT_WITH_AUTHOR, type Event, type Insert } from '../records';
import { normalizeEvent } from './normalizeEvent';

/** Default values for columns that the row omits, so that a retry also clears fields emptied meanwhile. */
const EMPTY_EVENT_COLUMNS: Partial<Insert<'events'>> = {
  ...{ category: null, categories: [], tags: null, poster_mode: false, competition_id: null, audience: null },
  ...{ venue_name: null, city: null, ticket_url: null, contact_phone: null, contact_email: null },
  ...{ event_date: null, event_time: null, end_date: null, end_time: null, schedule: null },
  ...{ media: null, media_urls: null, cover_url: null, power_backup: null },
  ...{
    secret_act: null,
    secret_reveal_threshold: null,
    age_restriction: null,
    age_max: null,
    capacity: null,
  },
  ...{ price_min: null, price_max: null, is_recurring: false, recurrence_type: null, recurrence_interval: 1 },
  ...{ recurrence_days: null, recurrence_dates: null, recurrence_end_date: null, next_occurrence: null },
};

/**
 * Stores a new event and returns it with its author. The client-generated ID prevents duplicates on retry.
 * Throws the last backend error if nothing was stored.
 */
export async function insertOneEvent(row: Insert<'events'> & { id: string }): Promise<Event> {
  const { data, error } = await callStore('insertOneEvent', () =>
    backendClient
      .from('events')
      .upsert({ ...EMPTY_EVENT_COLUMNS, ...row }, { onConflict: 'id' })
      .select(EVENT_WITH_AUTHOR)
      .single(),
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
