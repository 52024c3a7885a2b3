import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { HOUR, utcDay } from '../../core/time/time';
import { keyOf } from '../kit/cacheKeys';
import { cachedRead } from '../kit/queryCache';
import { OwnPageCache } from '../kit/twoLevelCache';
import { rankByHeat } from '../ranking/heat';

/** One Touch Down, with its event as it was then. */
export interface Night {
  checked_in_at?: string | number | null;
  title?: string | null;
  venue_name?: string | null;
  city?: string | null;
  category?: string | null;
}

/** The newest Touch Downs of the signed-in person; without a connection as this device last saw them. */
export async function readNights(userId: string, turn: number): Promise<Night[] | undefined> {
  const keptAs = `nights:${userId}`;
  const nights = await cachedRead(
    keyOf('touch_downs', userId, turn),
    async () =>
      (await callRead('readNights', () => backendClient.rpc('my_touchdowns'))) as Night[] | undefined,
  );
  if (nights) void OwnPageCache.save(keptAs, nights);
  return nights ?? (await OwnPageCache.getStale<Night[]>(keptAs)) ?? undefined;
}

/** So many of the hottest events make their venues the talk of the town. */
const HOTTEST = 12;

const TRENDING = 'trending_venues';

/** Where the hottest events of tonight and the coming days are held; without a connection as last read. */
export async function readTrendingVenues(): Promise<string[] | undefined> {
  const venues = await cachedRead(keyOf(TRENDING), async () => {
    const events = await callRead('readTrendingVenues', () =>
      backendClient
        .from('events')
        .select('title, venue_name, event_date, event_time, going')
        .gte('event_date', utcDay(Date.now() - 12 * HOUR))
        .eq('status', 'published')
        .is('deleted_at', null)
        .order('going', { ascending: false })
        .limit(100),
    );
    return (
      events &&
      rankByHeat(events)
        .slice(0, HOTTEST)
        .flatMap(({ venue_name }) => venue_name || [])
    );
  });
  if (venues) void OwnPageCache.save(TRENDING, venues);
  return venues ?? (await OwnPageCache.getStale<string[]>(TRENDING)) ?? undefined;
}
