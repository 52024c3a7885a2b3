import { callRead } from '../../../core/backend/requests';
import { dayOfNight, localDay } from '../../../core/time/time';
import { queryKey } from '../../kit/cacheKeys';
import { cachedRead } from '../../kit/queryCache';
import { UserManager } from '../../people/userManager';
import { type Event, FEATURED_AUTHOR_COLUMNS } from '../../records';
import { normalizeEvents } from '../normalizeEvent';
import { selectEvents } from './eventQuery';

const EMPTY_PAGE = { events: [] as Event[], hasMore: false };

async function load(userId: string, page: number, pageSize: number) {
  const ids = await UserManager.readFollowedIds(userId);
  if (!ids?.length) return ids && EMPTY_PAGE;
  const rows = await callRead('FollowingFeedManager.fetch', () =>
    selectEvents('*', { author: FEATURED_AUTHOR_COLUMNS, hosts: { ids, followerId: userId } })
      .gte('ends_on', localDay())
      // A party that started yesterday has today's date as its end, but is over by 5 a.m.
      .or(`event_date.gte.${dayOfNight()},end_date.gte.${localDay()}`)
      .order('created_at', { ascending: false })
      .order('id')
      .range(page * pageSize, (page + 1) * pageSize - 1),
  );
  return rows && { events: normalizeEvents(rows), hasMore: rows.length === pageSize };
}

export const FollowingFeedManager = {
  /** Returns upcoming events of followed hosts, newest posts first; undefined if the request fails. */
  async fetch(userId: string | null | undefined, page = 0, pageSize = 15) {
    if (!userId) return EMPTY_PAGE;
    return cachedRead(queryKey('following_feed', userId, page), () => load(userId, page, pageSize), 60_000);
  },
};
