import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { keyOf } from '../kit/cacheKeys';
import { cachedRead, QueryCache } from '../kit/queryCache';
import type { Event } from '../records';

type EventHead = Pick<Event, 'author_id' | 'title'>;

/** Whose event it is and what it is called; undefined when that cannot be read. */
export async function eventHead(eventId: string): Promise<EventHead | undefined> {
  const known = QueryCache.getStale<Event>(keyOf('event', eventId));
  if (known) return known;
  return cachedRead(keyOf('event_head', eventId), async () => {
    const row = await callRead('eventHead', () =>
      backendClient.from('events').select('author_id, title').eq('id', eventId).maybeSingle(),
    );
    return row ?? undefined;
  });
}
