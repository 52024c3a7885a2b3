import { backendClient } from '../../core/backend/backendClient';
import { NO_LINE } from '../../core/backend/noLine';
import { callRead, callStore, callWrite } from '../../core/backend/requests';
import { messageOf } from '../../core/text/mask';
import { EVENT_WITH_AUTHOR, type Event, type Insert } from '../records';
import { normalizeEvent } from './normalizeEvent';

/** What a row that does not name these columns means by it. */
const UNSAID: Partial<Insert<'events'>> = {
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
 * Stores a new event with its whole row and answers it as lists show it. Its id was made on the device: sent
 * again after a lost answer it stays one event, without what was emptied meanwhile. Raises what the backend said last
 * when nothing was stored.
 */
export async function insertOneEvent(row: Insert<'events'> & { id: string }): Promise<Event> {
  let refusal: unknown;
  const stored = await callStore(
    'insertOneEvent',
    [
      async () => {
        const answer = await backendClient
          .from('events')
          .upsert({ ...UNSAID, ...row }, { onConflict: 'id' })
          .select(EVENT_WITH_AUTHOR)
          .single();
        refusal = answer.error;
        return answer;
      },
    ],
    { baseMs: 500, isAwaited: true },
  );
  if (stored) return normalizeEvent(stored);
  throw new Error(refusal ? messageOf(refusal) : 'Could not save event');
}

/** Whether the id of a new event already belongs to one of another name or day, or to one that was deleted. Raises when nobody can say. */
export async function isAnotherEvent({ id, title, event_date }: Insert<'events'> & { id: string }) {
  const stands = await callRead('isAnotherEvent', () =>
    backendClient.from('events').select('title, event_date, deleted_at').eq('id', id).maybeSingle(),
  );
  if (stands === undefined) throw new Error(NO_LINE);
  return !!stands && (stands.title !== title || stands.event_date !== event_date || !!stands.deleted_at);
}

/** Stores a tour, or what has changed about it. */
export const storeSeries = (series: Insert<'event_series'> & { id: string }) =>
  callWrite('storeSeries', [
    () => backendClient.from('event_series').upsert(series, { onConflict: 'id' }).select('id'),
  ]);
