/*
 * Sends small pages through the functions that build the feed list and compares the resulting ids
 * as one string. Each function takes the previous state and returns the next, so a test starts
 * from an empty list, adds a first page and goes on from there. Upcoming lists must stay in order
 * of time, while ranked ones keep their positions. The dates lie in 2999 because the list
 * functions read the real clock when they place events.
 */
import type { Event } from '../../data/records';
import {
  type FeedListRequest,
  initialFeedList,
  type VisibleFeedPage,
  withFirstPage,
  withMovedEvent,
  withNextPage,
  withoutPastEvents,
  withPostedEvent,
  withViewerLocation,
} from './feedListState';
import { createRecentPosts } from './recentPosts';

/**
 * The id is also the day of the month, so ids in ascending order are in order of time. It must be
 * a single digit.
 */
const event = (id: string) => ({ id, event_date: `2999-01-0${id}`, event_time: '20:00' }) as Event;
const page = (text: string, hasMore = true): VisibleFeedPage => ({
  events: [...text].map(event),
  hidden: [],
  hasMore,
});
const ids = ({ events }: { events: Event[] }) => events.map(({ id }) => id).join('');

const asked = (mode: FeedListRequest['mode']): FeedListRequest => ({
  view: mode,
  mode,
  userId: 'me',
  days: null,
  near: null,
});
/**
 * Options of a first load: no recent posts to merge and no positions to keep.
 */
const nobody = { own: [], others: [], keepsPlace: false };

test.each<[string, FeedListRequest['mode'], object, string, string]>([
  ['upcoming list inserts a new event by date', 'upcoming', { others: [event('3')] }, '1245', '12345'],
  ['upcoming list shows an own event first', 'upcoming', { own: [event('3')] }, '1245', '31245'],
  ['upcoming list keeps later pages', 'upcoming', {}, '12', '1245'],
  ['ranked list shows a new event first', 'all', { others: [event('3')] }, '21', '31245'],
  [
    'ranked list is replaced by pull-to-refresh',
    'all',
    { others: [event('3')], keepsPlace: false },
    '21',
    '321',
  ],
])('refetches the first page: %s', (_, mode, start, refetchedIds, expected) => {
  const first = withFirstPage(initialFeedList('me'), page('12'), asked(mode), nobody);
  const both = withNextPage(first, page('45', false), asked(mode));
  expect(ids(both)).toBe('1245');
  // Two pages are loaded by now, so an automatic refetch must keep 4 and 5 even when the new page
  // holds only 1 and 2. Cases that set keepsPlace to false override the value above.
  const read = withFirstPage(both, page(refetchedIds), asked(mode), {
    ...nobody,
    keepsPlace: true,
    ...start,
  });
  expect(ids(read)).toBe(expected);
});

test("restarts the list by date when the viewer's location becomes known", () => {
  const first = withFirstPage(initialFeedList('me'), page('12'), asked('upcoming'), nobody);
  const both = withNextPage(first, page('45', false), asked('upcoming'));
  // Only the location differs from the earlier requests. That alone drops the second page and sets
  // the next page back to 1, since days may now be ordered differently.
  const here = { ...asked('upcoming'), near: { lat: -26.2, lon: 28 } };
  const read = withFirstPage(both, page('21'), here, { ...nobody, keepsPlace: true });
  expect([ids(read), read.next]).toEqual(['12', 1]);
});

test("reorders a complete list when the viewer's location becomes known", () => {
  const location = { lat: -26.2, lon: 28 };
  const at = (id: string, more: object = {}) => ({ ...event('1'), id, ...more }) as Event;
  // The first two share a day: the one at the viewer's location goes ahead despite its later time,
  // but the day still counts first, so the third stays last.
  const events = [
    at('far', { event_time: '09:00' }),
    at('near', location),
    at('next', { event_date: '2999-01-02' }),
  ];
  const page = { events, hidden: [], hasMore: false };
  const list = withViewerLocation(
    withFirstPage(initialFeedList('me'), page, asked('upcoming'), nobody),
    location,
  );
  expect([list.events.map(({ id }) => id), list.next]).toEqual([['near', 'far', 'next'], 1]);
});

test('moves a rescheduled event by time, but not in a ranked list', () => {
  const movedEvent = { ...event('1'), event_date: '2999-01-04' } as Event;
  const listed = (mode: FeedListRequest['mode']) =>
    withFirstPage(initialFeedList('me'), page('1235', false), asked(mode), nobody);
  // Event 1 now falls on 4 January, between 3 and 5.
  expect(ids(withMovedEvent(listed('upcoming'), movedEvent))).toBe('2315');
  expect(ids(withMovedEvent(listed('all'), movedEvent))).toBe('1235');
});

test('adds recent posts that are missing from a page', () => {
  jest.useFakeTimers();
  const arrivals = createRecentPosts();
  arrivals.add(event('1'), true);
  arrivals.add(event('2'), false);
  const missing = (askedAt: number) => {
    const { own: ownPosts, others: otherPosts } = arrivals.missingIn([], askedAt);
    return [ids({ events: ownPosts }), ids({ events: otherPosts })];
  };
  // The clock stands still, so the first request has the same time as the posts and may lack both.
  // One millisecond later, another person's post is no longer reported as missing, but the user's
  // own still is.
  expect([missing(Date.now()), missing(Date.now() + 1)]).toEqual([
    ['1', '2'],
    ['1', ''],
  ]);
  jest.advanceTimersByTime(121_000);
  // A request time of 0 lies before both posts, so only their age can explain the empty result.
  expect(missing(0)).toEqual(['', '']);
  jest.useRealTimers();
});

test('an own event stands in front, whether its realtime update comes before or after the form reports it', () => {
  const list = withFirstPage(initialFeedList('me'), page('12', false), asked('upcoming'), nobody);
  for (const order of [
    [true, false],
    [false, true],
  ]) {
    // Both the recent posts and the list must remember that the event is the user's own when a
    // later update says otherwise.
    const arrivals = createRecentPosts();
    let expected = list;
    for (const isOwn of order) {
      arrivals.add(event('3'), isOwn);
      expected = withPostedEvent(expected, event('3'), isOwn);
    }
    expect(ids(expected)).toBe('312');
    expect(ids({ events: arrivals.missingIn([], 0).own })).toBe('3');
  }
});

test('removes past events after a night offline, unless nothing else is left', () => {
  const list = withFirstPage(initialFeedList('me'), page('12'), asked('upcoming'), nobody);
  const on = (day: string) => ids(withoutPastEvents(list, new Date(`${day}T08:00+02:00`)));
  // On 2 January only event 1 is over. On the 4th both are, so the list stays as it was instead of
  // becoming empty.
  expect([on('2999-01-01'), on('2999-01-02'), on('2999-01-04')]).toEqual(['12', '2', '12']);
});
