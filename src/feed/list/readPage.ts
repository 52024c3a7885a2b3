import { spotOf } from '../../core/geo';
import { FeedManager } from '../../data/events/feeds/feedManager';
import { type FeedRequest, LEADING } from '../../data/events/feeds/feedPage';
import type { Event } from '../../data/records';
import { eventStore } from '../../eventkit/eventStore';
import { hasMoved, TIMES } from '../../eventkit/hasMoved';
import { type FeedMode, isRanked } from '../filter';
import { dealPage, orderForGuest } from '../order';
import { eventsForViewer } from '../viewer';
import type { SeenPage } from './loaded';

/** "Upcoming" needs none of its code. */
const followedBy = (userId: string | null) =>
  import('../../data/people/userManager').then(
    ({ UserManager }) => UserManager.getFollowedIds(userId),
    () => [],
  );

/** A page may be older than the news of an event that was put to another time. */
function atItsTime(event: Event): Event {
  const known = eventStore.event(event.id);
  if (!known || !hasMoved(event, known)) return event;
  return { ...event, ...Object.fromEntries(TIMES.map((name) => [name, known[name]])) };
}

export interface ReadPage extends SeenPage {
  /** When it was asked for; one out of the cache was earlier. */
  askedAt: number;
}

/** A page of the feed for its viewer; a ranked one is dealt by the seed. Raises when it could not be read. */
export async function readPage(
  request: FeedRequest & { mode: FeedMode; userId: string | null },
  seed: number,
): Promise<ReadPage> {
  const { mode, userId, page, userLat, userLon } = request;
  const startedAt = Date.now();
  const followedIds = isRanked(mode) ? await followedBy(userId) : [];
  for (const id of followedIds) eventStore.learnFollow(id, true, startedAt);
  const { events, hasMore, failed, askedAt = 0 } = await FeedManager.fetchPage({ ...request, followedIds });
  if (failed) throw new Error('no page could be read');
  eventStore.learn(events, askedAt);
  const seen = await eventsForViewer(userId, events);
  const near = spotOf({ lat: userLat, lon: userLon });
  const ordered = userId || mode === 'upcoming' ? seen : orderForGuest(seen, near, Date.now());
  const leading = mode === 'all' && !page ? LEADING : 0;
  return {
    events: (isRanked(mode) ? dealPage(ordered, seed, leading, new Date()) : ordered).map(atItsTime),
    hidden: events.filter((event) => !seen.includes(event)),
    hasMore,
    askedAt,
  };
}
