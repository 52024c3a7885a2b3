import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import { isWithinKm, type LatLon, latLonOf } from '../../../core/geo';
import { interleave } from '../../../core/interleave';
import { localDay } from '../../../core/time/time';
import { diversify } from '../../ranking/diversify';
import { eventScore, type ScoreOptions, sortByScore } from '../../ranking/eventScore';
import { applyPersonalisedBoost } from '../../ranking/personalisedBoost';
import { EVENT_WITH_AUTHOR, type Event } from '../../records';
import { isOver } from '../eventHours';
import { categoriesOfInterest, isInCategory } from './categoryFilters';
import { type FeedEvent, type FeedRequest, LEADING_EVENT_COUNT, toVisibleEvents } from './feedPage';
import { matchesCategories } from './matchesCategories';

/* Ranking of "For You" and "Following". */

const MAX_SEEN_EVENTS = 120;
/** Number of top matches that are shuffled. */
const SHUFFLED_MATCHES = 10;
const SCORE_JITTER = 80;

/** Sorts events by score for this user, with random noise so that the feed varies. */
export const rankEvents = (events: Event[], options: ScoreOptions, random = Math.random): FeedEvent[] =>
  sortByScore(
    events.map((event) => ({
      ...event,
      _heatScore: eventScore(event, options) + (random() - 0.5) * SCORE_JITTER,
    })),
    (event) => event._heatScore,
  );

/** Sorts nearby events first, then distant ones, then past ones. */
export const sortReachableFirst = <E extends Event>(
  events: E[],
  location: LatLon | null,
  now = new Date(),
): E[] =>
  sortByScore(events, (event) => (isOver(event, now) ? 0 : location && !isWithinKm(location, event) ? 1 : 2));

async function readSeenIds(userId: string) {
  const rows = await callRead('RankedPage.readSeenIds', () =>
    backendClient
      .from('event_views')
      .select('event_id')
      .eq('user_id', userId)
      .order('updated_at', { ascending: false })
      .limit(MAX_SEEN_EVENTS),
  );
  return new Set(rows?.map(({ event_id }) => event_id));
}

/**
 * Returns events that suit the user, best first. They belong on the first page even if they were posted long
 * ago.
 */
async function readMatchingEvents(request: FeedRequest): Promise<Event[]> {
  const { category = 'all', dateRange, userInterests = [], userLat, userLon } = request;
  const rows = await callRead('RankedPage.readMatchingEvents', () => {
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
  return toVisibleEvents((rows ?? []) as unknown as Event[]).filter((event) => isInCategory(event, category));
}

/**
 * Splits the events into nearby ones that match the user's interests, unseen first, and the remaining
 * recommendations.
 */
export function splitByInterests(
  matchingEvents: Event[],
  { userInterests = [], userLat, userLon }: FeedRequest,
  seenIds: ReadonlySet<string>,
  random = Math.random,
  now = new Date(),
) {
  const kinds = userInterests.length ? new Set(userInterests.flatMap(categoriesOfInterest)) : null;
  const location = latLonOf({ lat: userLat, lon: userLon });
  const isLiked = (event: Event) =>
    matchesCategories(event, kinds) && !isOver(event, now) && (!location || isWithinKm(location, event));
  const liked = matchingEvents.filter(isLiked);
  const best = sortByScore(liked.slice(0, SHUFFLED_MATCHES), ({ id }) => random() - Number(seenIds.has(id)));
  return {
    liked: [...best, ...liked.slice(SHUFFLED_MATCHES)],
    recommended: matchingEvents.filter((event) => !isLiked(event)),
  };
}

/** Gives the boosted events the scores of their new positions, so that `diversify` keeps the boost. */
const withRankedScores = (boosted: FeedEvent[], ranked: FeedEvent[]) =>
  boosted.map((event, index) => ({ ...event, _heatScore: ranked[index]._heatScore }));

/**
 * Starts the requests that the ranking needs, in parallel with the page itself. Returns the function that
 * ranks the page.
 */
export function prepareRanking(request: FeedRequest, isFollowing: boolean) {
  const { page = 0, userId, userInterests = [], followedIds = [], userLat, userLon } = request;
  const isFirst = page === 0;
  const seenIds = isFirst && userId ? readSeenIds(userId) : new Set<string>();
  const matchingRequest = isFirst && userId && !isFollowing ? readMatchingEvents(request) : [];

  const rank = async (events: Event[]) => {
    const hosts = isFollowing ? events.map((event) => event.author_id) : followedIds;
    const ranked = rankEvents(events, { ...request, followedIds: hosts });
    if (!isFirst) return ranked;
    const personal = withRankedScores(await applyPersonalisedBoost(ranked, userId), ranked);
    if (personal.length <= 3) return personal;
    const coldStart = !userInterests.length && !hosts.length;
    return diversify(personal, { seenIds: await seenIds, coldStart });
  };

  return async (events: Event[]) => {
    const matchingEvents = await matchingRequest;
    const matchIds = new Set(matchingEvents.map(({ id }) => id));
    const otherEvents = await rank(events.filter(({ id }) => !matchIds.has(id)));
    const { liked, recommended } = splitByInterests(matchingEvents, request, await seenIds);
    const rest = [
      ...recommended,
      ...sortReachableFirst(otherEvents, latLonOf({ lat: userLat, lon: userLon })),
    ];
    return [...liked.slice(0, LEADING_EVENT_COUNT), ...interleave(liked.slice(LEADING_EVENT_COUNT), rest)];
  };
}
