import { act, renderHook } from '@testing-library/react-native';
import { CATEGORY_GROUP_KEYS } from '../../data/events/feeds/categoryFilters';
import type { Event } from '../../data/records';
import { readPosition } from '../../device/place/position';
import {
  categoriesOfExploreFilter,
  filterTitle,
  matchesExploreFilter,
  NO_FILTER,
  withCategory,
  withMoods,
} from './exploreFilter';
import { happeningEventsOf, heroEventOf, isCurrentEvent } from './happeningNow';
import { topHashtags } from './hashtags';
import { EXPLORE_MOODS, EXPLORE_SPORTS } from './moods';
import { assignToColumns, eventPhotosOf, toPhotoWall } from './photoWall';
import { mergeReleaseNotes, RELEASE_NOTES } from './releaseNotes';
import { startsInLabel } from './startsInLabel';
import { matchingPeopleOf, pickNearbyPeople } from './useNearbyPeople';
import { useStableRowOrder } from './useStableRowOrder';
import { useViewerPosition } from './useViewerPosition';

let mockRefused = false;
jest.mock('../../device/place/position', () => ({
  hasDeniedLocation: async () => mockRefused,
  readPosition: jest.fn(async () => null),
}));
jest.mock('../../shell/session/useAuth', () => ({ useAuth: () => ({ user: null }) }));
jest.mock('../../shell/identity/useIdentity', () => ({ useIdentity: () => ({ loading: true }) }));

test('does not request the position again after a refusal', async () => {
  const { rerender } = renderHook(({ turn }: { turn: number }) => useViewerPosition(true, turn), {
    initialProps: { turn: 0 },
  });
  await act(async () => {});
  mockRefused = true;
  await act(async () => rerender({ turn: 1 }));
  expect(readPosition).toHaveBeenCalledTimes(1);
});

const event = (row: Partial<Event>) => ({ status: 'published', event_date: '2026-03-07', ...row }) as Event;
const at = (text: string) => new Date(`${text}+02:00`);

test.each([
  ['2026-03-07T16:59:30', {}, 'in 3h'],
  ['2026-03-07T14:00', {}, 'in 6h'],
  ['2026-03-07T19:59:30', {}, 'in 1m'],
  ['2026-03-07T20:00', {}, 'LIVE'],
  ['2026-03-08T03:59', {}, 'LIVE'],
  ['2026-03-08T04:00:01', {}, undefined],
  ['2026-03-07T16:00', { event_time: '12:00' }, 'LIVE'],
  ['2026-03-07T16:00:01', { event_time: '12:00' }, undefined],
  ['2026-03-07T18:00', { event_time: '12:00', here_count: 40 }, 'LIVE'],
  ['2026-03-08T01:30', { end_time: '02:00' }, 'LIVE'],
  ['2026-03-06T19:00', {}, 'Tomorrow'],
  ['2026-03-05T22:00', {}, 'in 2d'],
  ['2026-03-01T10:00', {}, 'in 6d'],
  ['2026-02-28T21:00', {}, undefined],
  ['2026-03-07T10:00', { event_time: '8 pm' }, undefined],
  // The start time is unknown, so no hours are shown.
  ['2026-03-07T16:59', { event_time: null }, 'Today'],
  ['2026-03-06T22:00', { event_time: null }, 'Tomorrow'],
])('at %s, an event on the 7th at 20:00 with %j shows %s', (now, row, text) =>
  expect(startsInLabel(event({ event_time: '20:00', ...row }), at(now))?.text).toBe(text),
);

describe('explore filter', () => {
  const filed = new Set(CATEGORY_GROUP_KEYS.flatMap(([, filter, keys]) => [filter, ...keys.split(' ')]));

  test.each(EXPLORE_MOODS.map(({ key }) => key))('the mood "%s" matches several event categories', (mood) => {
    const { categories } = categoriesOfExploreFilter(withMoods(NO_FILTER, [mood]));
    expect(categories.filter((key) => filed.has(key)).length).toBeGreaterThan(3);
  });

  test.each([
    ['a mood by the main category', withMoods(NO_FILTER, ['hype']), { category: 'music' }, true],
    [
      'a mood by an additional category',
      withMoods(NO_FILTER, ['hype']),
      { category: 'art', categories: ['Amapiano'] },
      true,
    ],
    ['a mood with another category', withMoods(NO_FILTER, ['hype']), { category: 'food' }, false],
    [
      'a football match for soccer',
      { ...withMoods(NO_FILTER, ['sport']), sport: 'soccer' },
      { category: 'sport', categories: ['football'] },
      true,
    ],
    [
      'a sport by its sport type',
      { ...NO_FILTER, category: 'sport', sport: 'soccer' },
      { category: 'sport', sport_type: 'soccer' },
      true,
    ],
    [
      'esports stored as gaming',
      { ...NO_FILTER, category: 'sport', sport: 'esports' },
      { category: 'gaming', categories: ['gaming_tourney'] },
      true,
    ],
    [
      'another sport',
      { ...NO_FILTER, category: 'sport', sport: 'rugby' },
      { category: 'sport', categories: ['football'] },
      false,
    ],
  ])('matches events: %s', (_, narrowing, row, fits) =>
    expect(matchesExploreFilter(narrowing)(event(row))).toBe(fits),
  );

  test('switches between moods and category, and clears a hidden sport', () => {
    const soccer = { ...withMoods(NO_FILTER, ['chill', 'sport']), sport: EXPLORE_SPORTS[0].key };
    expect(filterTitle(withMoods(soccer, ['chill', 'hype']))).toBe('Hype & Chill Zuzez');
    expect(withMoods(soccer, ['chill']).sport).toBeNull();
    expect(withCategory(soccer, 'sport')).toEqual({ moods: [], category: 'sport', sport: 'soccer' });
    expect(withCategory(soccer, 'all')).toEqual(NO_FILTER);
  });
});

test('lists running events first and features the most popular one', () => {
  const now = at('2026-03-07T21:00');
  const ids = (events: Event[]) => events.map(({ id }) => id);
  const [a, b, c] = [
    event({ id: 'a', vibe_count: 0, going: 12 }),
    event({ id: 'b', vibe_count: 12 }),
    event({ id: 'c', vibe_count: 40, event_time: '10:00', end_time: '12:00' }),
  ];
  const posted = [event({ id: 'new' }), a, event({ id: 'off', status: 'cancelled' })];
  const soon = event({ id: 'soon', event_time: '22:00' });
  const weeks = event({ id: 'weeks', event_date: '2026-02-20', end_date: '2026-03-28', vibe_count: 90 });
  const tomorrow = event({ id: 'tomorrow', event_date: '2026-03-08', vibe_count: 300 });
  const market = event({ id: 'this morning', event_time: '08:00', vibe_count: 500 });
  const party = event({ id: 'since one', event_time: '13:00', here_count: 40, vibe_count: 9 });
  const all = [weeks, market, tomorrow, soon, a, b, c, party];
  expect(ids(happeningEventsOf(all, posted, now, null))).toEqual([
    'new',
    'a',
    'b',
    'since one',
    'soon',
    'tomorrow',
    'weeks',
    'this morning',
  ]);
  const home = { lat: -26.2, lon: 28 };
  const nearby = { ...tomorrow, ...home };
  expect(ids(happeningEventsOf([a, { ...b, lat: -33.9, lon: 18.4 }, nearby], [], now, home))).toEqual([
    'tomorrow',
    'a',
    'b',
  ]);
  expect([all, [weeks, tomorrow], [market, tomorrow], []].map((left) => heroEventOf(left, now)?.id)).toEqual([
    'a',
    'weeks',
    'tomorrow',
    undefined,
  ]);
  expect(
    ['2026-03-07', '2026-03-08', '2026-03-09'].map((event_date) =>
      isCurrentEvent(event({ event_date }), now),
    ),
  ).toEqual([true, true, false]);
});

test('shows each photo once, newest first, without videos', () => {
  const own = {
    id: 'g',
    media_url: 'https://a/cover.jpg',
    event_id: 'e',
    created_at: '2026-03-01',
    events: null,
  };
  const pictures = eventPhotosOf(
    event({
      id: 'e',
      created_at: '2026-03-02',
      cover_url: 'https://a/cover.jpg',
      media_urls: ['https://a/film.MP4', 'https://a/crowd.jpg', 'https://a/third.jpg'],
    }),
  );
  const local = { ...own, id: 'l', media_url: 'file:///x.jpg' };
  expect(toPhotoWall([own, local, ...pictures]).map(({ id }) => id)).toEqual(['ev_media_e_1', 'g']);
});

test('counts hashtags case-insensitively', () =>
  expect(topHashtags(['#PARTY_2 now', '#Party #party', 'at #Café', null])).toEqual([
    { tag: '#party', count: 2 },
    { tag: '#party_2', count: 1 },
    { tag: '#café', count: 1 },
  ]));

test('lists published release notes first, without duplicates', () => {
  const news = ['22', '21', '23'].map((id) => ({ id, title: id }));
  expect(
    mergeReleaseNotes(news)
      .map(({ id }) => id)
      .slice(0, 3),
  ).toEqual(['22', '23', '21']);
  expect(
    mergeReleaseNotes(Array.from({ length: 9 }, (_, index) => ({ id: `n${index}`, title: '' }))),
  ).toHaveLength(20);
  expect(RELEASE_NOTES).toHaveLength(16);
});

test('prefers followed people who are online, and matches within a smaller radius', () => {
  const person = (id: string, is_online: boolean, distance_km: number, vibe_score = 0) =>
    ({ id, is_online, distance_km, vibe_score, interests: ['a', 'b', 'c', 'd'] }) as never;
  const people = [person('x', true, 2, 724), person('y', true, 12), person('z', false, 3, 5000)];
  expect(pickNearbyPeople(people, ['y', 'z'], new Date())).toMatchObject([{ id: 'y' }]);
  expect(pickNearbyPeople(people, ['z'], new Date())).toHaveLength(3);
  expect(matchingPeopleOf(people)).toMatchObject([
    { id: 'x', matchScore: 72, overlap: ['a', 'b', 'c'] },
    { id: 'z', matchScore: 99 },
  ]);
});

test.each([2, 4])('balances the photo wall’s %i columns', (columns) => {
  for (const count of [8, 58]) {
    const ends = Array(columns).fill(0);
    for (const { column, height } of assignToColumns(count, columns)) ends[column] += height;
    expect(Math.max(...ends) - Math.min(...ends)).toBeLessThan(240);
  }
});

test('lists nearby events first in a row, even if they are repeated', () => {
  const near = { lat: -26.2, lon: 28 };
  const events = [
    { id: 'far', lat: -33.9, lon: 18.4 },
    { id: 'above', ...near },
    { id: 'near', ...near },
  ];
  const { result } = renderHook(() => useStableRowOrder(events, ['above'], { isRefreshing: false, near }));
  expect(result.current.map(({ id }) => id)).toEqual(['near', 'above', 'far']);
});

test('keeps the row order until refresh, with repeated events last', () => {
  const row = (letters: string) => [...letters].map((id) => ({ id }));
  const { result, rerender } = renderHook(
    ({ ids, above, isRefreshing }: { ids: string; above: string; isRefreshing: boolean }) =>
      useStableRowOrder(row(ids), [...above], { isRefreshing, isWaiting: above === '?' }),
    { initialProps: { ids: '', above: 'x', isRefreshing: false } },
  );
  const order = (ids: string, above: string, isRefreshing = false) => {
    rerender({ ids, above, isRefreshing });
    return result.current.map(({ id }) => id).join('');
  };
  expect(order('xabc', '?')).toBe('');
  expect(order('xabc', 'x')).toBe('abcx');
  expect(order('cbax', '?')).toBe('abcx');
  expect(order('ncbx', 'a')).toBe('bcxn');
  expect(order('cbax', 'a', true)).toBe('cbxa');
  expect(order('cbax', 'a')).toBe('cbxa');
});
