import { runSignOutHandlers } from '../core/store/userSession';
import type { Event } from '../data/records';
import { eventStore } from './eventStore';

const row = (id: string, more: Partial<Event> = {}) => ({ id, vibe_count: 1, going: 0, ...more }) as Event;
const later = (seconds: number) => jest.setSystemTime(Date.now() + 1000 * seconds);

beforeEach(() => {
  jest.useFakeTimers();
  runSignOutHandlers();
});
afterEach(() => jest.useRealTimers());

test('keeps missing columns, and older responses only fill gaps', () => {
  const requestedAt = Date.now();
  later(1);
  eventStore.learn([row('a', { title: 'Deep End', venue_name: 'The Yard' })]);
  eventStore.learn([{ id: 'a', vibe_count: 2, title: undefined } as unknown as Event]);
  eventStore.learn([row('a', { venue_name: 'Old Yard', city: 'Durban' })], requestedAt);
  expect(eventStore.event('a')).toMatchObject({
    title: 'Deep End',
    venue_name: 'The Yard',
    vibe_count: 2,
    city: 'Durban',
  });
  const same = eventStore.event('a');
  eventStore.learn([{ ...same! }]);
  expect(eventStore.event('a')).toBe(same);
});

test("count updates override older responses, but don't refresh other fields", () => {
  const requestedAt = Date.now();
  eventStore.learn([row('n', { going: 5, venue_name: 'The Yard' })], requestedAt);
  later(2);
  eventStore.learn([row('n', { going: 7 })], undefined, true);
  eventStore.learn([row('n', { going: 4 })], requestedAt, true); // a slow response
  eventStore.learn([row('n', { going: 5, venue_name: 'The Yard' })], requestedAt); // a cached list
  eventStore.learn([row('n', { going: 6, venue_name: 'The Pier' })], requestedAt + 1000);
  expect(eventStore.event('n')).toMatchObject({ going: 7, venue_name: 'The Pier' });
  later(1);
  eventStore.learn([row('n', { going: 8 })]);
  expect(eventStore.event('n')?.going).toBe(8);
});

test("accepts updates after the device's clock was set back", () => {
  const release = eventStore.hold('s', 'isVibed');
  eventStore.mark('s', { isVibed: true });
  release();
  eventStore.learn([row('s', { status: 'published' })]);
  later(-7200);
  eventStore.learn([row('s', { status: 'cancelled' })]);
  eventStore.updateViewerStatus('s', { isVibed: false }, Date.now());
  expect([eventStore.event('s')?.status, eventStore.viewerStatus('s').isVibed]).toEqual(['cancelled', false]);
  const requestedAt = Date.now();
  later(1);
  eventStore.learn([row('s', { status: 'published' })]);
  eventStore.learn([row('s', { status: 'cancelled' })], requestedAt);
  expect(eventStore.event('s')?.status).toBe('published');
});

test('lets the user add a moved event to the calendar again', () => {
  eventStore.learn([row('m', { event_time: '20:00' })]);
  eventStore.mark('m', { isInCalendar: true });
  eventStore.learn([row('m', { event_time: '20:00', title: 'New name' })]);
  expect(eventStore.viewerStatus('m').isInCalendar).toBe(true);
  eventStore.learn([row('m', { event_time: '21:00' })]);
  expect(eventStore.viewerStatus('m').isInCalendar).toBe(false);
});

test('allows another Touch Down after one elsewhere, unless the event is over', () => {
  const day = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString().slice(0, 10);
  eventStore.learn([
    row('roof', { event_date: day(1) }),
    row('cellar'),
    row('past', { event_date: day(-2) }),
  ]);
  for (const id of ['past', 'roof', 'cellar']) eventStore.recordTouchDown(id);
  expect(['past', 'roof', 'cellar'].map((id) => eventStore.viewerStatus(id).isHere)).toEqual([
    true,
    false,
    true,
  ]);
});

test("outdated responses don't revert a tap", () => {
  eventStore.learn([row('b')]);
  const before = Date.now();
  later(1);
  const release = eventStore.hold('b', 'isVibed');
  eventStore.mark('b', { isVibed: true });
  eventStore.learn([row('b', { title: 'Live' })]);
  eventStore.updateViewerStatus('b', { isVibed: false, isSaved: true }, Date.now());
  expect(eventStore.viewerStatus('b')).toMatchObject({ isVibed: true, isSaved: true });
  expect(eventStore.event('b')).toMatchObject({ vibe_count: 2, title: 'Live' });

  // Another user has vibed in the meantime.
  eventStore.learn([row('b', { vibe_count: 3 })]);
  expect(eventStore.event('b')?.vibe_count).toBe(2);
  later(1);
  release();
  expect(eventStore.event('b')?.vibe_count).toBe(3);
  eventStore.updateViewerStatus('b', { isVibed: false }, before);
  expect(eventStore.viewerStatus('b').isVibed).toBe(true);
  later(1);
  eventStore.updateViewerStatus('b', { isVibed: false }, Date.now());
  expect(eventStore.viewerStatus('b').isVibed).toBe(false);
});

test("an outdated response doesn't remove a booked tier", () => {
  const release = eventStore.hold('t', 'rsvp');
  eventStore.mark('t', { rsvp: 'going', tier: 'table' });
  eventStore.updateViewerStatus('t', { rsvp: 'maybe', tier: null, isSaved: true }, Date.now());
  expect(eventStore.viewerStatus('t')).toMatchObject({ rsvp: 'going', tier: 'table', isSaved: true });
  release();
});

test('applies the latest of several updates received during a tap', () => {
  eventStore.learn([row('e')]);
  const release = eventStore.hold('e', 'rsvp');
  eventStore.mark('e', { rsvp: 'going' });
  // First an earlier change, then the viewer's own.
  eventStore.learn([row('e', { going: 0, vibe_count: 2 })]);
  eventStore.learn([row('e', { going: 1, vibe_count: 2 })]);
  release();
  expect(eventStore.event('e')).toMatchObject({ going: 1, vibe_count: 2 });
});

test("updates the public counts with the viewer's actions", () => {
  eventStore.learn([row('c')]);
  const count = () => [eventStore.event('c')?.going, eventStore.event('c')?.vibe_count];
  eventStore.mark('c', { rsvp: 'going', isVibed: true });
  expect(count()).toEqual([1, 2]);
  eventStore.mark('c', { rsvp: 'going' });
  expect(count()).toEqual([1, 2]);
  eventStore.mark('c', { rsvp: 'maybe', isVibed: false });
  expect(count()).toEqual([0, 1]);
});

test("keeps events but clears the viewer's state on sign-out", () => {
  eventStore.learn([row('d')]);
  const release = eventStore.hold('d', 'isSaved');
  eventStore.mark('d', { isSaved: true, userReaction: 'fire' });
  eventStore.follow('host', true);
  runSignOutHandlers();
  release();
  expect(eventStore.event('d')).toBeTruthy();
  expect(eventStore.viewerStatus('d')).toMatchObject({ isSaved: false, userReaction: null });
  expect(eventStore.isFollowing('host')).toBe(false);
  eventStore.updateViewerStatus('d', { isSaved: true }, Date.now());
  expect(eventStore.viewerStatus('d').isSaved).toBe(true);
});
