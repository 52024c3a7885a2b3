import { HOUR_MS, localDay } from '../../core/time/time';
import { diversify } from './diversify';
import {
  engagementMomentum,
  eventScore,
  interestAffinityScore,
  reRank,
  type ScorableEvent,
  type ScoreOptions,
  trendScore,
  wilsonLowerBound,
} from './eventScore';

const now = new Date(2026, 2, 7, 12, 0).getTime();
const hoursAway = (hours: number) => new Date(now + hours * HOUR_MS);
const starting = (hours: number): ScorableEvent => {
  const start = hoursAway(hours);
  return { event_date: localDay(start), event_time: start.toTimeString().slice(0, 5) };
};
/** An old event with almost no score of its own. */
const plain: ScorableEvent = { created_at: hoursAway(-1000).toISOString(), price: 'FREE' };
/** Returns the points before the trust multiplier, for an author without a score. */
const points = (event: ScorableEvent, options: ScoreOptions = {}) =>
  eventScore({ ...plain, ...event }, { ...options, now }) / 0.95;

test.each<[string, ScorableEvent, ScoreOptions, number]>([
  ['event without data', {}, {}, 0],
  ['brand-new', { created_at: new Date(now).toISOString() }, {}, 25 * Math.exp(-0.0008)],
  ['in 20 hours', starting(20), {}, 35],
  ['in 3 hours', starting(3), {}, 35 * Math.exp(-(17 ** 2) / 648) + 20],
  ['started 3 hours ago', starting(-3), {}, 0],
  ['in 8 days', starting(192), {}, 0],
  ['tonight without a time', { event_date: '2026-03-07' }, {}, 35 * Math.exp(-(12 ** 2) / 648)],
  ['no price', { price: null }, {}, 5],
  ['a price above 0', { price: '250' }, {}, 0],
  ['verified', { profiles: { is_verified: true } }, {}, 6],
  ['same location as the user', { lat: -26, lon: 28 }, { userLat: -26, userLon: 28 }, 25],
  ['on the equator', { lat: 0, lon: 28 }, { userLat: 0, userLon: 28 }, 0],
  ['second interest of the user', { category: 'art' }, { userInterests: ['music', 'art'] }, 15],
  ['followed', { author_id: 'a' }, { followedIds: ['a'] }, 28],
  ['followed host with crossed paths', { author_id: 'a' }, { followedIds: ['a'], crossedPathIds: ['a'] }, 50],
])('eventScore: %s', (_, event, options, expected) =>
  expect(points(event, options)).toBeCloseTo(expected, 5),
);

test('adds 8 points for a followed host from the eleventh vibe', () => {
  const gain = (vibe_count: number) =>
    points({ author_id: 'a', vibe_count }, { followedIds: ['a'] }) - points({ author_id: 'a', vibe_count });
  expect([gain(10), gain(11)]).toEqual([expect.closeTo(28, 5), expect.closeTo(36, 5)]);
});

test('scores engagement by ratio, speed and volume, times trust', () => {
  const event = { vibe_count: 6, going: 4, created_at: hoursAway(-10).toISOString(), price: 'FREE' };
  const fresh = 25 * Math.exp(-0.8);
  const quality = wilsonLowerBound(10, 30);
  expect(quality).toBeCloseTo(0.19231, 4);
  expect(engagementMomentum(10, 10)).toBeCloseTo(4.2, 5);
  const expected = quality * 80 + 4.2 + fresh + 6 * Math.log(11);
  expect(eventScore(event, { now })).toBeCloseTo(expected * 0.95, 5);
  const trusted = { ...event, profiles: { social_integrity_score: 500 } };
  expect(eventScore(trusted, { now })).toBeCloseTo(expected * 1.4, 5);
  expect(trendScore(event, now)).toBeCloseTo(quality * 100 + 4.2 + 20 * Math.exp(-0.5), 5);
});

test('compares interests exactly and counts related ones less', () => {
  expect(interestAffinityScore('music', ['Music'])).toBe(0);
  expect(interestAffinityScore('Nightlife', ['Food', 'Music'])).toBe(6);
  expect(interestAffinityScore('x', ['constructor'])).toBe(0);
});

test('reRank sorts a copy, best event first', () => {
  const events = [{ category: 'a' }, { category: 'b' }];
  expect(reRank(events, { userInterests: ['b'], now })).toEqual([events[1], events[0]]);
  expect(events[0].category).toBe('a');
});

const card = (id: string, category: string, author_id: string, _heatScore = 100) => ({
  id,
  category,
  author_id,
  _heatScore,
});
const order = (...args: Parameters<typeof diversify<ReturnType<typeof card>>>) =>
  diversify(...args)
    .map(({ id }) => id)
    .join('');

test.each<[string, string, ReturnType<typeof card>[], Parameters<typeof diversify>[1]]>([
  ['two events stay unchanged', 'ab', [card('a', 'x', '1', 1), card('b', 'x', '1', 9)], {}],
  [
    'equal events keep their order',
    'abc',
    [card('a', 'x', '1'), card('b', 'x', '1'), card('c', 'x', '1')],
    {},
  ],
  [
    'another category moves up',
    'acb',
    [card('a', 'x', '1'), card('b', 'x', '2', 90), card('c', 'y', '3', 70)],
    {},
  ],
  [
    'a seen event moves down',
    'bca',
    [card('a', 'x', '1'), card('b', 'y', '2', 80), card('c', 'z', '3', 70)],
    { seenIds: new Set('a') },
  ],
])('diversify: %s', (_, expected, events, settings) => expect(order(events, settings)).toBe(expected));

test('diversify returns an empty list for null', () => expect(diversify(null)).toEqual([]));
