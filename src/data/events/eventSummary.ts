import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { queryKey } from '../kit/cacheKeys';
import { cachedRead, QueryCache } from '../kit/queryCache';
import type { Event } from '../records';

type EventSummary = Pick<Event, 'author_id' | 'title'>;

/** Returns the author and title of an event; undefined if the request fails. */
export async function readEventSummary(eventId: string): Promise<EventSummary | undefined> {
  const cachedEvent = QueryCache.getStale<Event>(queryKey('event', eventId));
  if (cachedEvent) return cachedEvent;
  return cachedRead(queryKey('event_head', eventId), async () => {
    const row = await callRead('readEventSummary', () =>
      backendClient.from('events').select('author_id, title').eq('id', eventId).maybeSingle(),
    );
    return row ?? undefined;
  });
}
