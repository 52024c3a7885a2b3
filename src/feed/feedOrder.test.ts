/*
 * Checks how the feed orders, shuffles, merges, filters and groups its events. The helpers build
 * minimal events around one fixed moment, `NOW`, and `ids` reduces a result to a string of ids, so
 * that each expectation shows the order at a glance. Randomness is pinned by a constant random
 * function or by seeds. The later cases run the whole path through `visibleFeedCards`, from filter
 * to finished cards, and then `isInFeedList` for new posts.
 */
import { HOUR_MS, localDay } from '../core/time/time';
import { categoriesOfFilter } from '../data/events/feeds/categoryFilters';
import type { Event } from '../data/records';
import type { CardEvent } from '../eventkit/card/props';
import { INITIAL_FILTER, isInFeedList } from './feedFilter';
import {
  appendNewEvents,
  guestExcitementScore,
  insertPostedEvent,
  orderForGuest,
  refreshInPlace,
  seededShuffle,
  shuffleFeedPage,
  shuffleInGroups,
  visibleFeedCards,
} from './feedOrder';

/**
 * Months count from zero, so this is 7 March 2026, 21:00 local time.
 */
const NOW = new Date(2026, 2, 7, 21, 0);
/**
 * The title defaults to the id, so searches can find an event by its id. The cast allows leaving
 * out fields that a case doesn't need.
 */
const event = (id: string, more: Partial<CardEvent> = {}) => ({ id, title: id, ...more }) as CardEvent;
const ids = (events: { id: string }[]) => events.map(({ id }) => id).join(' ');
const many = (text: string) => text.split(' ').map((id) => event(id));

/** Returns an event that starts in this many hours. */
const startsIn = (hours: number, more: Partial<Event> = {}) => {
  // Date and time are both taken from the shifted moment in local time, so they stay consistent
  // across midnight: 3 hours after `NOW` gives 8 March, "00:00".
  const start = new Date(NOW.getTime() + hours * HOUR_MS);
  const event_time = `${String(start.getHours()).padStart(2, '0')}:${String(start.getMinutes()).padStart(2, '0')}`;
  return event('x', { event_date: localDay(start), event_time, ...more });
};

/**
 * A constant 0.5 cancels the jitter, as (0.5 - 0.5) * 80 is 0, which makes exact scores possible.
 */
const score = (event: Event) => guestExcitementScore(event, NOW.getTime(), () => 0.5);

// Tomorrow scores 450 for up to 3 days, minus 0.5 for one day, plus 60 * log10(1 + 9) = 60 for
// vibes and 25 for the picture: 534.5. At 100 days it is 40 - 50 = -10. An event that has already
// started loses nothing for its negative days, so it keeps the full 600.
test.each<[string, Event, number]>([
  ['tomorrow, liked, with a picture', startsIn(24, { vibe_count: 9, cover_url: 'a' }), 534.5],
  ['far in the future, without vibes', startsIn(2400), -10],
  ['started two hours ago', startsIn(-2), 600],
  ['ended hours ago', startsIn(-10), -1e9],
  ['runs past midnight', startsIn(-1, { end_time: '03:00' }), 600],
  ['no date', event('x', { media_urls: ['a'] }), 25],
])('guestExcitementScore: %s', (_, testEvent, expected) => expect(score(testEvent)).toBeCloseTo(expected, 5));

test('sorts events for guests by score and removes past ones', () => {
  const events = [startsIn(2400), startsIn(-10), startsIn(3)].map((testEvent, index) => ({
    ...testEvent,
    id: `e${index}`,
  }));
  expect(ids(orderForGuest(events, null, NOW.getTime(), () => 0.5))).toBe('e2 e0');
  const here = { lat: -26.2, lon: 28 };
  // The copy has the low score of `e0`, about -10, yet comes before `e2` with almost 600, because
  // distance is compared before score. Events without coordinates count as far away here.
  const nearbyEvent = { ...events[0], ...here, id: 'near' };
  expect(ids(orderForGuest([...events, nearbyEvent], here, NOW.getTime(), () => 0.5))).toBe('near e2 e0');
});

test('shuffles in the same order with the same seed', () => {
  // The literal pins the generator and the swap order. The first state is 1103527590, which modulo
  // 5 is 0, so "a" and "e" swap first and "a" ends up last.
  expect(seededShuffle([...'abcde'], 1).join('')).toBe('bcdea');
  // Seed 0 is replaced by 1, hence the same order.
  expect(seededShuffle([...'abcde'], 0).join('')).toBe('bcdea');
  const list = Array.from({ length: 200 }, (_, index) => index);
  // This seed exceeds 32 bits, and `>>> 0` keeps its low 32.
  const shuffled = seededShuffle(list, 1_772_900_000_000);
  expect(shuffled).toEqual(seededShuffle(list, 1_772_900_000_000));
  expect(shuffled).not.toEqual(list);
  // Sorting restores the input, so no item was lost or doubled.
  expect([...shuffled].sort((a, b) => a - b)).toEqual(list);
});

test('shuffles within groups of ten, so that the best matches stay first', () => {
  const list = Array.from({ length: 32 }, (_, index) => index);
  const shuffled = shuffleInGroups(list, 1_772_900_000_000, 5);
  expect(shuffled).not.toEqual(list);
  // With 5 leading items, the groups start at 5, 15 and 25, and the last holds only 7. Sorting
  // each slice undoes the shuffle inside it, so the result equals the input only if no item
  // crossed a border.
  const tens = [shuffled.slice(0, 5), shuffled.slice(5, 15), shuffled.slice(15, 25), shuffled.slice(25)];
  expect(tens.flatMap((ten) => ten.sort((a, b) => a - b))).toEqual(list);
});

test('shows upcoming events before past ones with every seed', () => {
  const hours = { tonight: 3, running: -1, over: -30, past: -54, gone: -78 };
  const events = Object.entries(hours).map(([id, at]) => ({ ...startsIn(at), id }));
  // Several seeds are needed: they must yield more than one order, while the two events that
  // aren't over stay in front in each.
  const order = [1, 2, 3, 4, 5, 6].map((seed) => ids(shuffleFeedPage(events, seed, 0, NOW)));
  expect(new Set(order).size).toBeGreaterThan(1);
  for (const cardIds of order) expect(cardIds).toMatch(/^(tonight running|running tonight) /);
});

test('keeps known events in place when pages are added or refetched', () => {
  const list = many('a b c');
  expect(ids(appendNewEvents(list, many('c d')))).toBe('a b c d');
  // A complete page drops `b`, which it lacks. The incomplete page below keeps it, and for a
  // cached list the new event goes to the end.
  expect(ids(refreshInPlace(list, many('c new a'), true))).toBe('new a c');
  expect(ids(refreshInPlace(list, many('c new'), false))).toBe('new a b c');
  expect(ids(refreshInPlace(list, many('d b a'), true, true))).toBe('a b d');
  // Known events keep their position but take the refetched content.
  expect(refreshInPlace(list, [event('b', { title: 'B' })], false)[1].title).toBe('B');
});

test('inserts a new post at the top or by date, without duplicates', () => {
  const list = [event('a', { event_date: '2026-03-08' }), event('b', { event_date: '2026-03-10' })];
  const newPost = event('new', { event_date: '2026-03-09' });
  expect(ids(insertPostedEvent(list, newPost, undefined, new Date()))).toBe('new a b');
  // Passing options, even empty ones, switches from inserting at the top to inserting by date.
  const add = (event: CardEvent) => insertPostedEvent(list, event, {}, NOW);
  expect(ids(add(newPost))).toBe('a new b');
  expect(ids(add({ ...newPost, event_date: '2026-04-01' }))).toBe('a b new');
  // `toBe` checks that the very same array comes back, both for a past date, which the sort leaves
  // out, and for a known id.
  expect(add({ ...newPost, event_date: '2026-03-01' })).toBe(list);
  expect(add(event('a'))).toBe(list);
});

describe('visibleFeedCards', () => {
  // Sets the system clock to the `now` that is passed in, so code reading the clock itself would
  // agree with it.
  beforeAll(() => jest.useFakeTimers({ now: NOW }));
  afterAll(() => jest.useRealTimers());
  // The two tour stops share a `series_id`. The second `jazz` has no details and must lose to the
  // first, as the earliest event with an id wins.
  const loaded = [
    event('tour1', { series_id: 's', city: 'Durban', event_date: '2026-03-08' }),
    event('jazz', {
      category: 'jazz',
      venue_name: 'Mama’s Cellar',
      event_date: '2026-03-09',
      profiles: { username: 'sipho', display_name: 'Sipho K', avatar_url: null },
    }),
    event('food', { category: 'food', categories: ['Music'], event_date: '2026-03-20' }),
    event('tour2', { series_id: 's', city: 'Joburg', event_date: '2026-03-12' }),
    event('jazz'),
  ];
  const trendingEvents = [event('hot', { _isTrending: true }), event('food', { _isTrending: true })];
  // Returns cards, not ids; callers apply `ids` themselves.
  const cardIds = (filter: Partial<typeof INITIAL_FILTER>) =>
    visibleFeedCards(loaded, trendingEvents, { ...INITIAL_FILTER, ...filter }, null, NOW.getTime());

  // In "For You", loaded events count as already searched and only trending ones are matched
  // against the text. So "HOT" drops `food` from the trending part, but the loaded `food` stays at
  // its own place.
  test.each<[string, Parameters<typeof cardIds>[0], string]>([
    ['removes duplicates and groups tours', {}, 'tour1 jazz food'],
    ['shows every stop of own tours', { mode: 'mine' }, 'tour1 jazz food tour2'],
    ['shows trending events first, without duplicates', { mode: 'all' }, 'hot food tour1 jazz'],
    ['filters by category, including subcategories', { kinds: categoriesOfFilter('music') }, 'jazz food'],
    [
      'includes both ends of a date range',
      { range: { from: '2026-03-09', to: '2026-03-20' } },
      'jazz food tour2',
    ],
    ['ignores letter case in searches', { query: ' CELLAR ' }, 'jazz'],
    ['finds events by city', { query: 'durb' }, 'tour1'],
    ['finds events by host', { query: 'sipho k' }, 'jazz'],
    ['finds words in different fields', { query: 'cellar  @sipho' }, 'jazz'],
    ['requires all words to match', { query: 'cellar durban' }, ''],
    ['finds events by venue and date', { query: 'Cellar 9 march' }, 'jazz'],
    ['excludes events on other dates', { query: 'cellar 10 march' }, ''],
    ['treats different apostrophes as equal', { query: "mama's" }, 'jazz'],
    ['ignores the # of a hashtag', { query: '#cellar' }, 'jazz'],
    ['ignores punctuation between words', { query: '(cellar) | @sipho!' }, 'jazz'],
    ['keeps punctuation within a word', { query: 'R&B' }, ''],
    ['finds events by category name', { query: 'markets' }, 'food'],
    ['applies filters to trending events', { mode: 'all', kinds: categoriesOfFilter('food') }, 'food'],
    ['applies searches to trending events', { mode: 'all', query: 'HOT' }, 'hot tour1 jazz food'],
  ])('%s', (_, filter, expected) => expect(ids(cardIds(filter))).toBe(expected));

  test('"For You" alternates the best matches with trending events', () => {
    const matches = [...'abcdefgh'].map((id) => event(id));
    const trends = ['x', 'b', 'y'].map((id) => event(id, { _isTrending: true }));
    const filter = { ...INITIAL_FILTER, mode: 'all' as const };
    const cards = (trending: CardEvent[]) =>
      ids(visibleFeedCards(matches, trending, filter, null, NOW.getTime(), true));
    // Without trends the matches keep their order. With them, `b` occurs in both lists and appears
    // once, leaving "a x b c y d".
    expect(cards([])).toBe('a b c d e f g h');
    expect(cards(trends)).toBe('a x b c y d e f g h');
  });

  test('"Following" doesn’t start with trending events', () =>
    expect(ids(cardIds({ mode: 'following' }))).toBe('tour1 jazz food'));

  test('sorts the dates of a weekly event, separately for each city', () => {
    const night = (event_date: string, city = 'Durban') =>
      event(event_date, { title: 'Deep', author_id: 'host', is_recurring: true, event_date, city });
    // The arrow matters: passing `night` directly would hand the array index to its `city`
    // parameter.
    const [later, next, tonight, over] = ['2026-03-21', '2026-03-14', '2026-03-07', '2026-02-28'].map((day) =>
      night(day),
    );
    // The Durban dates hold places 2, 4, 5 and 6 and are sorted within these, with the past one
    // last. `jazz` and the Soweto date don't move.
    const listed = [night('2026-03-22', 'Soweto'), later, event('jazz'), over, next, tonight];
    const filter = { ...INITIAL_FILTER, mode: 'following' as const };
    expect(ids(visibleFeedCards(listed, [], filter, null, NOW.getTime()))).toBe(
      '2026-03-22 2026-03-07 jazz 2026-03-14 2026-03-21 2026-02-28',
    );
  });

  test('a tour card contains its number of stops and keeps its identity', () => {
    const [card] = cardIds({});
    expect(card).toMatchObject({ _isTourCard: true, _tourStopCount: 2, _tourCityCount: 2 });
    // Identity holds because the card is remembered by its source event, and `loaded` supplies the
    // same objects on both calls.
    expect(cardIds({})[0]).toBe(card);
  });
});

// The date filter case fails although its range includes the event, since "Upcoming" also rejects
// events that are over. For followed hosts, `profiles: null` excludes an event, while a missing
// field doesn't.
test.each<[string, Partial<Event>, Partial<typeof INITIAL_FILTER>, boolean]>([
  ['a future event in Upcoming', { event_date: '2026-03-08' }, {}, true],
  ['a past event in Upcoming', { event_date: '2026-03-01' }, {}, false],
  [
    'a past event within the date filter',
    { event_date: '2026-03-01' },
    { range: { from: '2026-03-01', to: '2026-03-02' } },
    false,
  ],
  ['a past event in For You', { event_date: '2026-03-01' }, { mode: 'all' }, true],
  ['an event of another host in Mine', { author_id: 'you' }, { mode: 'mine' }, false],
  ['an event of a followed host', { author_id: 'friend' }, { mode: 'following' }, true],
  [
    'an event of an anonymous followed host',
    { author_id: 'friend', profiles: null },
    { mode: 'following' },
    false,
  ],
  ['an event of an unfollowed host', { author_id: 'you' }, { mode: 'following' }, false],
  ['an event that the search excludes', { title: 'Chess' }, { mode: 'all', query: 'jazz' }, false],
])('whether a new post belongs in the open list: %s', (_, testEvent, filter, expected) => {
  const viewer = { userId: 'me', isFollowing: (id: string) => id === 'friend' };
  expect(isInFeedList(event('new', testEvent), { ...INITIAL_FILTER, ...filter }, viewer, NOW)).toBe(expected);
});
