import { isWithinKm, type LatLon } from '../core/geo';
import { interleave } from '../core/interleave';
import { DAY_MS, eventStart, HOUR_MS, likelyEnd } from '../core/time/time';
import { isOver } from '../data/events/eventHours';
import { type DayOrderOptions, sortUpcomingEvents } from '../data/events/feeds/dayOrder';
import { LEADING_EVENT_COUNT } from '../data/events/feeds/feedPage';
import { collapseTourStops, type TourCard } from '../data/events/tours';
import type { Event } from '../data/records';
import type { CardEvent } from '../eventkit/card/props';
import { type FeedFilter, matchesFeedFilter } from './feedFilter';

const PAST_EVENT_SCORE = -1_000_000_000;
const SCORE_JITTER = 80;

const MAX_RANDOM_STATE = 0x7fffffff;
/** Returns the next state of a linear congruential generator. */
const next = (state: number) => (state * 1103515245 + 12345) & MAX_RANDOM_STATE;
/** Score by the maximum number of days until the event. */
const POINTS_BY_DAYS_AHEAD = [
  [0.5, 600],
  [3, 450],
  [7, 300],
  [30, 150],
  [Number.POSITIVE_INFINITY, 40],
];

/**
 * Scores an event for signed-out users, whose interests are unknown. Events that start soon, are popular or
 * have a picture score higher.
 */
export function guestExcitementScore(event: Event, now: number, random = Math.random): number {
  let score = 0;
  const start = event.event_date ? eventStart(event) : null;
  if (start) {
    const end = likelyEnd(event, 8);
    if (end && now > end.getTime() + HOUR_MS) return PAST_EVENT_SCORE;
    const days = (start.getTime() - now) / DAY_MS;
    score = POINTS_BY_DAYS_AHEAD.find(([maxDays]) => days <= maxDays)![1] - 0.5 * Math.max(0, days);
  }
  const engagement = (event.vibe_count || 0) + (event.going || 0) + 2 * (event.reaction_count || 0);
  score += 60 * Math.log10(1 + engagement);
  if (event.cover_url || event.media_urls?.length || event.media?.length) score += 25;
  return score + (random() - 0.5) * SCORE_JITTER;
}

/**
 * Sorts events for signed-out users: nearby ones first, then by score. Removes events that ended more than an
 * hour ago.
 */
export function orderForGuest(
  events: Event[] = [],
  location: LatLon | null = null,
  now: number,
  random = Math.random,
): Event[] {
  const distanceRank = (event: Event) => Number(!!location && !isWithinKm(location, event));
  return events
    .map((event) => ({ event, far: distanceRank(event), score: guestExcitementScore(event, now, random) }))
    .filter(({ score }) => score > PAST_EVENT_SCORE)
    .sort((a, b) => a.far - b.far || b.score - a.score)
    .map(({ event }) => event);
}

/** Shuffles a list. The same seed always results in the same order. */
export function seededShuffle<T>(list: readonly T[], seed: number): T[] {
  const shuffled = [...list];
  let state = seed >>> 0 || 1;
  for (let i = shuffled.length - 1; i > 0; i--) {
    state = next(state);
    const j = state % (i + 1);
    [shuffled[i], shuffled[j]] = [shuffled[j], shuffled[i]];
  }
  return shuffled;
}

const SHUFFLE_GROUP_SIZE = 10;

/**
 * Shuffles only within groups of ten, so that the best events stay at the top. The first `leadingCount` ones
 * aren't shuffled.
 */
export function shuffleInGroups<T>(list: readonly T[], seed: number, leadingCount = 0): T[] {
  const shuffled = list.slice(0, leadingCount);
  while (shuffled.length < list.length)
    shuffled.push(
      ...seededShuffle(
        list.slice(shuffled.length, shuffled.length + SHUFFLE_GROUP_SIZE),
        seed + shuffled.length,
      ),
    );
  return shuffled;
}

/** Shuffles a ranked page and moves past events to the end. */
export function shuffleFeedPage(
  events: readonly Event[],
  seed: number,
  leadingCount = 0,
  now: Date,
): Event[] {
  const upcoming = events.filter((event) => !isOver(event, now));
  const pastEvents = events.filter((event) => isOver(event, now));
  return [...shuffleInGroups(upcoming, seed, leadingCount), ...shuffleInGroups(pastEvents, seed)];
}

/** Appends the events of a page that aren't in the list yet. */
export function appendNewEvents(list: Event[], page: Event[]): Event[] {
  const knownIds = new Set(list.map(({ id }) => id));
  return [...list, ...page.filter(({ id }) => !knownIds.has(id))];
}

/**
 * Updates a list that was refetched automatically. Known events keep their position, and new ones are added
 * at the top, or at the end of a cached list (`isCached`).
 *
 * `isComplete`: the page contains all events, so missing ones are removed.
 */
export function refreshInPlace(list: Event[], page: Event[], isComplete: boolean, isCached = false): Event[] {
  const eventsById = new Map(page.map((event) => [event.id, event]));
  const remaining = list
    .filter(({ id }) => !isComplete || eventsById.has(id))
    .map((event) => eventsById.get(event.id) ?? event);
  const knownIds = new Set(remaining.map(({ id }) => id));
  const added = page.filter(({ id }) => !knownIds.has(id));
  return isCached ? [...remaining, ...added] : [...added, ...remaining];
}

/** Inserts a newly posted event by its date, or at the top if the list isn't sorted by date. */
export function insertPostedEvent(
  list: Event[],
  event: Event,
  byDay: DayOrderOptions | undefined,
  now: Date,
): Event[] {
  if (list.some(({ id }) => id === event.id)) return list;
  if (!byDay) return [event, ...list];
  const order = sortUpcomingEvents([...list, event], byDay, now);
  if (!order.includes(event)) return list;
  const laterEvents = new Set(order.slice(order.indexOf(event) + 1));
  const insertIndex = list.findIndex((listedEvent) => laterEvents.has(listedEvent));
  return insertIndex < 0
    ? [...list, event]
    : [...list.slice(0, insertIndex), event, ...list.slice(insertIndex)];
}

const tourCards = new WeakMap<Event, CardEvent>();

/** Reuses the card object of a tour while its content is the same, to avoid re-rendering. */
function reuseTourCard(card: CardEvent, source: Event): CardEvent {
  if (!card._isTourCard) return card;
  const previousCard = tourCards.get(source);
  const fields: (keyof TourCard)[] = ['_tourStopCount', '_tourCityCount', '_tourStopIndex'];
  if (previousCard && fields.every((field) => previousCard[field] === card[field])) return previousCard;
  tourCards.set(source, card);
  return card;
}

/**
 * Reorders the dates of a recurring event within the positions they have in the list, so that the next date
 * comes first. Other cities count as separate events.
 */
function sortRecurringNights(cards: CardEvent[], now: number): CardEvent[] {
  const parties = new Map<string, CardEvent[]>();
  const partyOf = (card: CardEvent) =>
    card.is_recurring && !card._isTrending ? [card.author_id, card.title, card.city].join() : '';
  for (const card of cards) {
    const party = partyOf(card);
    if (party) parties.set(party, [...(parties.get(party) ?? []), card]);
  }
  const currentDate = new Date(now);
  const sortKey = (card: CardEvent) => `${Number(isOver(card, currentDate))} ${card.event_date}`;
  for (const nights of parties.values())
    if (nights.length > 1) nights.sort((a, b) => sortKey(a).localeCompare(sortKey(b)));
  return cards.map((card) => parties.get(partyOf(card))?.shift() ?? card);
}

/** Removes duplicates and shows each tour as one card. The user's own events aren't grouped. */
export function feedCardsOf(
  events: CardEvent[],
  mode: FeedFilter['mode'],
  location: LatLon | null,
  now: number,
): CardEvent[] {
  const cards = new Map<string, CardEvent>();
  for (const event of events) if (event.id && !cards.has(event.id)) cards.set(event.id, event);
  if (mode === 'mine') return [...cards.values()];
  return collapseTourStops(sortRecurringNights([...cards.values()], now), location, now).map((card) =>
    reuseTourCard(card, cards.get(card.id)!),
  );
}

/**
 * Returns the feed's cards without duplicates, with one card per tour. "For You" starts with trending events,
 * mixed with the best matches if the user's interests are known.
 */
export function visibleFeedCards(
  loaded: Event[],
  trending: CardEvent[],
  filter: FeedFilter,
  location: LatLon | null,
  now: number,
  isPersonal = false,
): CardEvent[] {
  const trendingMatches =
    filter.mode === 'all'
      ? trending.filter((event) => matchesFeedFilter(event, filter, new Date(now), false))
      : [];
  const matches = loaded.filter((event) => matchesFeedFilter(event, filter, new Date(now)));
  const first =
    isPersonal && trendingMatches.length
      ? interleave(matches.slice(0, LEADING_EVENT_COUNT), trendingMatches)
      : trendingMatches;
  return feedCardsOf([...first, ...matches], filter.mode, location, now);
}
