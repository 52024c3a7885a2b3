import { fetchAgeLimited } from '../../data/events/feeds/ageLimited';
import { FeedManager } from '../../data/events/feeds/feedManager';
import { TRENDING_ROWS } from '../../data/events/feeds/openingRequests';
import { fetchTrending } from '../../data/ranking/trendingList';
import { NetworkMonitor } from '../../device/network/networkMonitor';
import { viewerPlace } from '../../device/place/viewerPlace';
import { prepareDoor } from '../doors';
import { linkedEvent } from '../links/linkedEvent';
import { storedSession } from '../session/storedSession';

const AFTER_MS = 1200;

/** What is found out since asks for nothing again. */
const placeAtStart = viewerPlace.known();

let warmed = false;

/** Fills the caches of the first screens once for the app run. */
export function prewarmSections({ userId }: { userId?: string | null } = {}) {
  if (warmed) return;
  warmed = true;
  setTimeout(() => void warm(userId ?? null).catch(() => {}), AFTER_MS);
}

/**
 * Sends for what is seen first while the app is still being built: the event of a link, else the first events and what
 * trends. Whoever shows them joins the requests.
 */
export async function askFirstPage() {
  const eventId = linkedEvent();
  if (eventId) return void (await FeedManager.fetchSingle(eventId));
  const trending = fetchTrending(TRENDING_ROWS);
  const session = await storedSession();
  if (!session) void placeAtStart.then((near) => fetchAgeLimited(near));
  await Promise.all([FeedManager.fetchOpening(session?.user.id ?? null, placeAtStart), trending]);
}

async function warm(userId: string | null) {
  // The first tap is likely to be on an event.
  if (!(await NetworkMonitor.isMetered()))
    for (const name of ['event', 'profile'] as const) prepareDoor(name);
  await Promise.allSettled([FeedManager.fetchOpening(userId, placeAtStart), fetchTrending(TRENDING_ROWS)]);
}

/** Lets the next call warm again. */
export function resetPrewarm() {
  warmed = false;
}
