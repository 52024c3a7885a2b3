import { isAround, type Spot } from '../core/geo';
import { interleave } from '../core/interleave';
import { DAY, eventStart, HOUR, likelyEnd } from '../core/time/time';
import { isOver } from '../data/events/eventHours';
import { type ByDay, upcomingEvents } from '../data/events/feeds/dayOrder';
import { LEADING } from '../data/events/feeds/feedPage';
import { collapseTourStops, type TourCard } from '../data/events/tours';
import type { Event } from '../data/records';
import type { CardEvent } from '../eventkit/card/props';
import { type FeedFilter, passesFilter } from './filter';

const ENDED = -1_000_000_000;
const JITTER = 80;

const LARGEST = 0x7fffffff;
/** The next of a row of numbers that look like chance. */
const next = (state: number) => (state * 1103515245 + 12345) & LARGEST;
/** Up to so many days ahead, so many points. */
const BANDS = [
  [0.5, 600],
  [3, 450],
  [7, 300],
  [30, 150],
  [Number.POSITIVE_INFINITY, 40],
];

/** How much an event may draw somebody the app knows nothing of: soon, liked and with a picture. */
export function guestExcitementScore(event: Event, now: number, random = Math.random): number {
  let score = 0;
  const start = event.event_date ? eventStart(event) : null;
  if (start) {
    const end = likelyEnd(event, 8);
    if (end && now > end.getTime() + HOUR) return ENDED;
    const days = (start.getTime() - now) / DAY;
    score = BANDS.find(([most]) => days <= most)![1] - 0.5 * Math.max(0, days);
  }
  const engagement = (event.vibe_count || 0) + (event.going || 0) + 2 * (event.reaction_count || 0);
  score += 60 * Math.log10(1 + engagement);
  if (event.cover_url || event.media_urls?.length || event.media?.length) score += 25;
  return score + (random() - 0.5) * JITTER;
}

/**
 * A guest's page: the most exciting first, without what ended more than an hour ago, and what lies around them before
 * what doesn't.
 */
export function orderForGuest(
  events: Event[] = [],
  near: Spot | null = null,
  now: number,
  random = Math.random,
): Event[] {
  const isFar = (event: Event) => Number(!!near && !isAround(near, event));
  return events
    .map((event) => ({ event, far: isFar(event), score: guestExcitementScore(event, now, random) }))
    .filter(({ score }) => score > ENDED)
    .sort((a, b) => a.far - b.far || b.score - a.score)
    .map(({ event }) => event);
}

/** The same list with the same seed is always dealt alike. */
export function seededShuffle<T>(list: readonly T[], seed: number): T[] {
  const dealt = [...list];
  let state = seed >>> 0 || 1;
  for (let i = dealt.length - 1; i > 0; i--) {
    state = next(state);
    const j = state % (i + 1);
    [dealt[i], dealt[j]] = [dealt[j], dealt[i]];
  }
  return dealt;
}

const TEN = 10;

/** Shuffled within tens, so that the best ones stay in front; the leading ones keep their places. */
export function dealInTens<T>(list: readonly T[], seed: number, leading = 0): T[] {
  const dealt = list.slice(0, leading);
  while (dealt.length < list.length)
    dealt.push(...seededShuffle(list.slice(dealt.length, dealt.length + TEN), seed + dealt.length));
  return dealt;
}

/** A ranked page as it is shown: what one can still go to, and behind it what is over. */
export function dealPage(events: readonly Event[], seed: number, leading = 0, now: Date): Event[] {
  const ahead = events.filter((event) => !isOver(event, now));
  const over = events.filter((event) => isOver(event, now));
  return [...dealInTens(ahead, seed, leading), ...dealInTens(over, seed)];
}

/** A further page goes behind what is there; what is there already stays where it is. */
export function appendPage(list: Event[], page: Event[]): Event[] {
  const known = new Set(list.map(({ id }) => id));
  return [...list, ...page.filter(({ id }) => !known.has(id))];
}

/**
 * The same list read again without the reader asking for it: what is known keeps its place, new events
 * go in front, or behind what the last visit left. `isWhole`: the page is all there is, so what it lacks
 * is gone.
 */
export function renewInPlace(list: Event[], page: Event[], isWhole: boolean, isStandIn = false): Event[] {
  const read = new Map(page.map((event) => [event.id, event]));
  const kept = list.filter(({ id }) => !isWhole || read.has(id)).map((event) => read.get(event.id) ?? event);
  const known = new Set(kept.map(({ id }) => id));
  const added = page.filter(({ id }) => !known.has(id));
  return isStandIn ? [...kept, ...added] : [...added, ...kept];
}

/** An event posted just now: in a list by day before what stands behind it there, else in front. */
export function insertPosted(list: Event[], event: Event, byDay: ByDay | undefined, now: Date): Event[] {
  if (list.some(({ id }) => id === event.id)) return list;
  if (!byDay) return [event, ...list];
  const order = upcomingEvents([...list, event], byDay, now);
  if (!order.includes(event)) return list;
  const after = new Set(order.slice(order.indexOf(event) + 1));
  const at = list.findIndex((other) => after.has(other));
  return at < 0 ? [...list, event] : [...list.slice(0, at), event, ...list.slice(at)];
}

const tourCards = new WeakMap<Event, CardEvent>();

/** A tour's card stays the same object while nothing in it changes, so that it is not drawn again. */
function steadyCard(card: CardEvent, source: Event): CardEvent {
  if (!card._isTourCard) return card;
  const known = tourCards.get(source);
  const fields: (keyof TourCard)[] = ['_tourStopCount', '_tourCityCount', '_tourStopIndex'];
  if (known && fields.every((field) => known[field] === card[field])) return known;
  tourCards.set(source, card);
  return card;
}

/**
 * The nights of a weekly party share the places that any of them has, tonight's first: each is called the next one, and
 * whoever read a later one there would stay at home. The same class in another city is another party.
 */
function nightsInOrder(cards: CardEvent[], now: number): CardEvent[] {
  const parties = new Map<string, CardEvent[]>();
  const partyOf = (card: CardEvent) =>
    card.is_recurring && !card._isTrending ? [card.author_id, card.title, card.city].join() : '';
  for (const card of cards) {
    const party = partyOf(card);
    if (party) parties.set(party, [...(parties.get(party) ?? []), card]);
  }
  const at = new Date(now);
  const place = (card: CardEvent) => `${Number(isOver(card, at))} ${card.event_date}`;
  for (const nights of parties.values())
    if (nights.length > 1) nights.sort((one, other) => place(one).localeCompare(place(other)));
  return cards.map((card) => parties.get(partyOf(card))?.shift() ?? card);
}

/** Every event once, and one card a tour, unless the list is of one's own events. */
export function cardsOf(
  events: CardEvent[],
  mode: FeedFilter['mode'],
  near: Spot | null,
  now: number,
): CardEvent[] {
  const cards = new Map<string, CardEvent>();
  for (const event of events) if (event.id && !cards.has(event.id)) cards.set(event.id, event);
  if (mode === 'mine') return [...cards.values()];
  return collapseTourStops(nightsInOrder([...cards.values()], now), near, now).map((card) =>
    steadyCard(card, cards.get(card.id)!),
  );
}

/**
 * The feed's cards: each event once, one card per tour. "For You" begins with trending ones; where it knows the user's
 * interests, the best matches stand before and between them.
 */
export function shownEvents(
  loaded: Event[],
  trending: CardEvent[],
  filter: FeedFilter,
  near: Spot | null,
  now: number,
  isPersonal = false,
): CardEvent[] {
  const leading =
    filter.mode === 'all'
      ? trending.filter((event) => passesFilter(event, filter, new Date(now), false))
      : [];
  const found = loaded.filter((event) => passesFilter(event, filter, new Date(now)));
  const first = isPersonal && leading.length ? interleave(found.slice(0, LEADING), leading) : leading;
  return cardsOf([...first, ...found], filter.mode, near, now);
}
