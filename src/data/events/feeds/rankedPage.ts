import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import { isAround, type Spot, spotOf } from '../../../core/geo';
import { interleave } from '../../../core/interleave';
import { localDay } from '../../../core/time/time';
import { diversify } from '../../ranking/diversify';
import { eventScore, type ScoreOptions, sortByScore } from '../../ranking/eventScore';
import { applyPersonalisedBoost } from '../../ranking/personalisedBoost';
import { EVENT_WITH_AUTHOR, type Event } from '../../records';
import { isOver } from '../eventHours';
import { categoriesOfInterest, isInCategory } from './categoryFilters';
import { type FeedEvent, type FeedRequest, LEADING, shownRows } from './feedPage';
import { isOfKind } from './isOfKind';

/* The order of "For You" and "Following". */

const SEEN_EVENTS = 120;
/** So many of the best matches take turns at the front. */
const BEST = 10;
const JITTER = 80;

/** The best for this person first, shaken a little so that the feed differs each time. */
export const rankEvents = (events: Event[], options: ScoreOptions, random = Math.random): FeedEvent[] =>
  sortByScore(
    events.map((event) => ({
      ...event,
      _heatScore: eventScore(event, options) + (random() - 0.5) * JITTER,
    })),
    (event) => event._heatScore,
  );

/** What one can go to before what is far away, and that before what is over. */
export const reachableFirst = <E extends Event>(events: E[], place: Spot | null, now = new Date()): E[] =>
  sortByScore(events, (event) => (isOver(event, now) ? 0 : place && !isAround(place, event) ? 1 : 2));

async function readSeenIds(userId: string) {
  const rows = await callRead('RankedPage.readSeenIds', () =>
    backendClient
      .from('event_views')
      .select('event_id')
      .eq('user_id', userId)
      .order('updated_at', { ascending: false })
      .limit(SEEN_EVENTS),
  );
  return new Set(rows?.map(({ event_id }) => event_id));
}

/** What suits somebody, the best first: it belongs on the first page, however old its post is. */
async function readSuited(request: FeedRequest): Promise<Event[]> {
  const { category = 'all', dateRange, userInterests = [], userLat, userLon } = request;
  const rows = await callRead('RankedPage.readSuited', () => {
    const query = backendClient
      .rpc('events_for_me', {
        p_tastes: userInterests.map(categoriesOfInterest),
        p_lat: userLat ?? undefined,
        p_lon: userLon ?? undefined,
      })
      .select(EVENT_WITH_AUTHOR)
      .neq('status', 'cancelled')
      .gte('ends_on', dateRange?.from ?? localDay());
    return dateRange?.to ? query.lte('event_date', dateRange.to) : query;
  });
  return shownRows((rows ?? []) as unknown as Event[]).filter((event) => isInCategory(event, category));
}

/** Nearby events that match the user's interests, unseen ones first, and those that only their hosts recommend. */
export function splitSuited(
  suited: Event[],
  { userInterests = [], userLat, userLon }: FeedRequest,
  seenIds: ReadonlySet<string>,
  random = Math.random,
  now = new Date(),
) {
  const kinds = userInterests.length ? new Set(userInterests.flatMap(categoriesOfInterest)) : null;
  const place = spotOf({ lat: userLat, lon: userLon });
  const isLiked = (event: Event) =>
    isOfKind(event, kinds) && !isOver(event, now) && (!place || isAround(place, event));
  const liked = suited.filter(isLiked);
  const best = sortByScore(liked.slice(0, BEST), ({ id }) => random() - Number(seenIds.has(id)));
  return {
    liked: [...best, ...liked.slice(BEST)],
    recommended: suited.filter((event) => !isLiked(event)),
  };
}

/** The boosted order with the scores that belong to its places, so that spreading it out keeps the boost. */
const keepPlaces = (boosted: FeedEvent[], ranked: FeedEvent[]) =>
  boosted.map((event, place) => ({ ...event, _heatScore: ranked[place]._heatScore }));

/** Asks for what the order of a page needs while the page itself is on its way; answers how to order it. */
export function beginRanking(request: FeedRequest, isFollowing: boolean) {
  const { page = 0, userId, userInterests = [], followedIds = [], userLat, userLon } = request;
  const isFirst = page === 0;
  const seen = isFirst && userId ? readSeenIds(userId) : new Set<string>();
  const suiting = isFirst && userId && !isFollowing ? readSuited(request) : [];

  const rank = async (events: Event[]) => {
    const hosts = isFollowing ? events.map((event) => event.author_id) : followedIds;
    const ranked = rankEvents(events, { ...request, followedIds: hosts });
    if (!isFirst) return ranked;
    const personal = keepPlaces(await applyPersonalisedBoost(ranked, userId), ranked);
    if (personal.length <= 3) return personal;
    const coldStart = !userInterests.length && !hosts.length;
    return diversify(personal, { seenIds: await seen, coldStart });
  };

  return async (events: Event[]) => {
    const suited = await suiting;
    const known = new Set(suited.map(({ id }) => id));
    const others = await rank(events.filter(({ id }) => !known.has(id)));
    const { liked, recommended } = splitSuited(suited, request, await seen);
    const rest = [...recommended, ...reachableFirst(others, spotOf({ lat: userLat, lon: userLon }))];
    return [...liked.slice(0, LEADING), ...interleave(liked.slice(LEADING), rest)];
  };
}
