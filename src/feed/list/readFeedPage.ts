import { latLonOf } from '../../core/geo';
import { FeedManager } from '../../data/events/feeds/feedManager';
import { type FeedRequest, LEADING_EVENT_COUNT } from '../../data/events/feeds/feedPage';
import type { Event } from '../../data/records';
import { eventStore } from '../../eventkit/eventStore';
import { EVENT_TIME_FIELDS, hasTimeOrPlaceChanged } from '../../eventkit/hasTimeOrPlaceChanged';
import { type FeedMode, isRankedMode } from '../feedFilter';
import { orderForGuest, shuffleFeedPage } from '../feedOrder';
import { readEventsForViewer } from '../visibleEvents';
import type { VisibleFeedPage } from './feedListState';

/** Lazy import, because the initial "Upcoming" list doesn't need this code. */
const readFollowedIds = (userId: string | null) =>
  import('../../data/people/userManager').then(
    ({ UserManager }) => UserManager.getFollowedIds(userId),
    () => [],
  );

/**
 * Returns the event with its stored date and time if its time or location has changed since the page was
 * requested.
 */
function withCurrentTime(event: Event): Event {
  const storedEvent = eventStore.event(event.id);
  if (!storedEvent || !hasTimeOrPlaceChanged(event, storedEvent)) return event;
  return { ...event, ...Object.fromEntries(EVENT_TIME_FIELDS.map((name) => [name, storedEvent[name]])) };
}

export interface FetchedFeedPage extends VisibleFeedPage {
  /** Time of the request; earlier if the page comes from the cache. */
  askedAt: number;
}

/**
 * Reads a page of the feed for the viewer. The seed determines the order of ranked lists. Throws if the
 * request fails.
 */
export async function readFeedPage(
  request: FeedRequest & { mode: FeedMode; userId: string | null },
  seed: number,
): Promise<FetchedFeedPage> {
  const { mode, userId, page, userLat, userLon } = request;
  const startedAt = Date.now();
  const followedIds = isRankedMode(mode) ? await readFollowedIds(userId) : [];
  for (const id of followedIds) eventStore.learnFollow(id, true, startedAt);
  const { events, hasMore, failed, askedAt = 0 } = await FeedManager.fetchPage({ ...request, followedIds });
  if (failed) throw new Error('no page could be read');
  eventStore.learn(events, askedAt);
  const visibleEvents = await readEventsForViewer(userId, events);
  const location = latLonOf({ lat: userLat, lon: userLon });
  const ordered =
    userId || mode === 'upcoming' ? visibleEvents : orderForGuest(visibleEvents, location, Date.now());
  const leadingCount = mode === 'all' && !page ? LEADING_EVENT_COUNT : 0;
  return {
    events: (isRankedMode(mode) ? shuffleFeedPage(ordered, seed, leadingCount, new Date()) : ordered).map(
      withCurrentTime,
    ),
    hidden: events.filter((event) => !visibleEvents.includes(event)),
    hasMore,
    askedAt,
  };
}
