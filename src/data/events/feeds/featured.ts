import { utcDay } from '../../../core/time/time';
import { cachedReadWithFallback, mapResponse } from '../../kit/cachedReadWithFallback';
import { queryKey } from '../../kit/cacheKeys';
import { eventScore, sortByScore } from '../../ranking/eventScore';
import { type Event, FEATURED_AUTHOR_COLUMNS } from '../../records';
import { normalizeEvents } from '../normalizeEvent';
import { selectEvents } from './eventQuery';
import type { FeedRequest } from './feedPage';

const EVENT_COLUMNS =
  'id, title, description, media, vibe_count, going, event_date, event_time, venue_name, category, categories, author_id, created_at';
const CACHE_TTL_MS = 2 * 60_000;

/** Returns the upcoming popular event that suits the user best. */
export async function readFeatured({ userInterests, followedIds }: FeedRequest): Promise<Event | null> {
  const read = (columns: string, author?: string) => () =>
    mapResponse(
      selectEvents(columns, { author })
        .gte('event_date', utcDay())
        .order('vibe_count', { ascending: false })
        .limit(20),
      (rows) => {
        const interestScoreOf = (event: Event) => eventScore(event, { userInterests, followedIds });
        return sortByScore(normalizeEvents(rows), interestScoreOf)[0] ?? null;
      },
    );
  const queries = [read('*', FEATURED_AUTHOR_COLUMNS), read(EVENT_COLUMNS)];
  return (
    (await cachedReadWithFallback(
      'FeedManager.fetchFeatured',
      queryKey('feed', 'featured'),
      queries,
      CACHE_TTL_MS,
    )) ?? null
  );
}
