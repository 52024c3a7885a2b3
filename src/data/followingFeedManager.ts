import { callRead } from '../core/calls';
import { utcDay } from '../core/time';
import { selectEvents, selectFollowedIds } from './eventQuery';
import { normalizeEvents } from './normalizeEvent';
import { QueryCache } from './queryCache';
import { type Event, FEATURED_AUTHOR_COLUMNS } from './records';

export const FollowingFeedManager = {
  /** Coming events of the hosts a person follows, the newest posts first. */
  async fetch(userId: string | null | undefined, page = 0, pageSize = 15) {
    const nothing = { events: [] as Event[], hasMore: false };
    if (!userId) return nothing;
    const key = `following_feed:${userId}:${page}`;
    const fresh = QueryCache.get<typeof nothing>(key);
    if (fresh) return fresh;
    const follows = await callRead('FollowingFeedManager.fetch:follows', () => selectFollowedIds(userId));
    if (!follows?.length) return nothing;
    const hosts = { ids: follows.map(({ following_id }) => following_id), followerId: userId };
    const rows = await callRead('FollowingFeedManager.fetch', () =>
      selectEvents('*', { author: FEATURED_AUTHOR_COLUMNS, hosts })
        .gte('event_date', utcDay())
        .order('created_at', { ascending: false })
        .order('id')
        .range(page * pageSize, (page + 1) * pageSize - 1),
    );
    if (!rows) return nothing;
    const result = { events: normalizeEvents(rows), hasMore: rows.length === pageSize };
    QueryCache.set(key, result, 60_000);
    return result;
  },
};
