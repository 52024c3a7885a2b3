import { fetchAgeLimitedCounts } from '../../data/events/feeds/ageLimited';
import { FeedManager } from '../../data/events/feeds/feedManager';
import { TRENDING_ROWS } from '../../data/events/feeds/openingRequests';
import { fetchTrending } from '../../data/ranking/trendingList';
import { NetworkMonitor } from '../../device/network/networkMonitor';
import { viewerLocation } from '../../device/place/viewerLocation';
import { linkedEventId } from '../links/linkedEventId';
import { preloadScreen } from '../screens';
import { restoreSession } from '../session/restoreSession';

const PREWARM_DELAY_MS = 1200;

/** Fixed at startup, because a later position would repeat the requests. */
const initialLocation = viewerLocation.whenLoaded();

let isPrewarmed = false;

/** Fills the caches of the first screens, once per app start. */
export function prewarmSections({ userId }: { userId?: string | null } = {}) {
  if (isPrewarmed) return;
  isPrewarmed = true;
  setTimeout(() => void fillCaches(userId ?? null).catch(() => {}), PREWARM_DELAY_MS);
}

/**
 * Requests the first content while the app starts: the linked event, or else the first events and trending.
 * Components that need the data join these requests.
 */
export async function prefetchFirstPage() {
  const eventId = linkedEventId();
  if (eventId) return void (await FeedManager.fetchSingle(eventId));
  const trending = fetchTrending(TRENDING_ROWS);
  const session = await restoreSession();
  if (!session) void initialLocation.then((location) => fetchAgeLimitedCounts(location));
  await Promise.all([FeedManager.fetchOpening(session?.user.id ?? null, initialLocation), trending]);
}

async function fillCaches(userId: string | null) {
  // The first tap usually opens an event or a profile.
  if (!(await NetworkMonitor.isMetered()))
    for (const name of ['event', 'profile'] as const) preloadScreen(name);
  await Promise.allSettled([FeedManager.fetchOpening(userId, initialLocation), fetchTrending(TRENDING_ROWS)]);
}

/** Lets `prewarmSections` run again. */
export function resetPrewarm() {
  isPrewarmed = false;
}
