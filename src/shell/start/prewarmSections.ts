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

/** What is found out since asks for nothing again. */
const initialLocation = viewerLocation.known();

let isPrewarmed = false;

/** Fills the caches of the first screens once for the app run. */
export function prewarmSections({ userId }: { userId?: string | null } = {}) {
  if (isPrewarmed) return;
  isPrewarmed = true;
  setTimeout(() => void fillCaches(userId ?? null).catch(() => {}), PREWARM_DELAY_MS);
}

/**
 * Sends for what is seen first while the app is still being built: the event of a link, else the first events and what
 * trends. Whoever shows them joins the requests.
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
  // The first tap is likely to be on an event.
  if (!(await NetworkMonitor.isMetered()))
    for (const name of ['event', 'profile'] as const) preloadScreen(name);
  await Promise.allSettled([FeedManager.fetchOpening(userId, initialLocation), fetchTrending(TRENDING_ROWS)]);
}

/** Lets the next call warm again. */
export function resetPrewarm() {
  isPrewarmed = false;
}
