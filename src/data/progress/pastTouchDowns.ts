import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { HOUR_MS, utcDay } from '../../core/time/time';
import { queryKey } from '../kit/cacheKeys';
import { cachedRead } from '../kit/queryCache';
import { OwnPageCache } from '../kit/twoLevelCache';
import { rankByHeat } from '../ranking/heat';

/** A Touch Down with the event's data at that time. */
export interface PastTouchDown {
  checked_in_at?: string | number | null;
  title?: string | null;
  venue_name?: string | null;
  city?: string | null;
  category?: string | null;
}

/** Returns the signed-in user's newest Touch Downs; offline, the stored ones. */
export async function readPastTouchDowns(
  userId: string,
  refreshKey: number,
): Promise<PastTouchDown[] | undefined> {
  const storageKey = `nights:${userId}`;
  const nights = await cachedRead(
    queryKey('touch_downs', userId, refreshKey),
    async () =>
      (await callRead('readPastTouchDowns', () => backendClient.rpc('my_touchdowns'))) as
        | PastTouchDown[]
        | undefined,
  );
  if (nights) void OwnPageCache.save(storageKey, nights);
  return nights ?? (await OwnPageCache.getStale<PastTouchDown[]>(storageKey)) ?? undefined;
}

/** Number of top events whose venues count as trending. */
const MAX_HOT_EVENTS = 12;

const TRENDING_KEY = 'trending_venues';

/** Returns the venues of the most popular events from tonight on; offline, the stored ones. */
export async function readTrendingVenues(): Promise<string[] | undefined> {
  const venues = await cachedRead(queryKey(TRENDING_KEY), async () => {
    const events = await callRead('readTrendingVenues', () =>
      backendClient
        .from('events')
        .select('title, venue_name, event_date, event_time, going')
        .gte('event_date', utcDay(Date.now() - 12 * HOUR_MS))
        .eq('status', 'published')
        .is('deleted_at', null)
        .order('going', { ascending: false })
        .limit(100),
    );
    return (
      events &&
      rankByHeat(events)
        .slice(0, MAX_HOT_EVENTS)
        .flatMap(({ venue_name }) => venue_name || [])
    );
  });
  if (venues) void OwnPageCache.save(TRENDING_KEY, venues);
  return venues ?? (await OwnPageCache.getStale<string[]>(TRENDING_KEY)) ?? undefined;
}
