import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { queryKey } from '../kit/cacheKeys';
import { cachedRead, QueryCache } from '../kit/queryCache';
import type { Event } from '../records';

type EventSummary = Pick<Event, 'author_id' | 'title'>;

/** Whose event it is and what it is called; undefined when that cannot be read. */
export async function readEventSummary(eventId: string): Promise<EventSummary | undefined> {
  const cachedEvent = QueryCache.getStale<Event>(queryKey('event', eventId));
  if (cachedEvent) return cachedEvent;
  return cachedRead(queryKey('event_head', eventId), async () => {
    const row = await callRead('eventHead', () =>
      backendClient.from('events').select('author_id, title').eq('id', eventId).maybeSingle(),
    );
    return row ?? undefined;
  });
}
