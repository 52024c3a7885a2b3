/*
 * Pins down the search scores and the lineup's filtering, sorting, day counts and day row with
 * fixed dates. The cases call the functions directly on partial events, and each passes in its own
 * moment, so results don't depend on when the tests run.
 */
import type { LatLon } from '../../core/geo';
import type { Event } from '../../data/records';
import {
  dayLabel,
  isFree,
  lastDayOfMonth,
  lineupSortKey,
  matchesLineupFilter,
  monthOfDay,
  monthStatsOf,
  sortForLineup,
  updateDayCounts,
  weekStripDays,
} from './lineupDays';
import { scoreEvent, searchTokensOf } from './scoreEvent';

/**
 * The cast lets a case give just the fields it is about; every other field is undefined in the
 * code under test.
 */
const event = (fields: object) => fields as Event;
const NOW = Date.parse('2026-12-23T12:00:00Z');
/**
 * Over 60 days after `NOW`, where the date bonus has dropped to 0, so rows without their own date
 * show text and vibe points alone.
 */
const LATER = '2027-06-01';

// "Jazz Night" gets 60 for its start and 14 for a word boundary. "jazz cape" gets the same 74
// times 0.15, as "cape" is found nowhere. 26 December is 2.5 days after `NOW`, which gives 11.5,
// plus 5 for ten vibes; 22 December is 1.5 days before it and gets just the capped 8 for vibes.
test.each([
  ['jazz', { title: 'Jazz Night' }, 74],
  ['jazz', { title: 'Afro Jazz' }, 52],
  ['jazz', { title: 'Pajazz' }, 38],
  ['JAZZ', { title: 'Jazz' }, 114],
  ['jazz durban', { title: 'Jazz Night', city: 'Durban' }, 90],
  ['jazz cape', { title: 'Jazz Night', city: 'Durban' }, 11.1],
  ['c++ (', { title: 'c++ ( meet-up' }, 60 + 14 + 38],
  ['sipho', { title: 'Braai', profiles: { username: 'dj_sipho' }, host_name: 'Thabo' }, 12],
  ['x', { title: 'y', event_date: '2026-12-26', vibe_count: 10 }, 12 - 0.2 * 2.5 + 5],
  ['x', { title: 'y', event_date: '2026-12-22', vibe_count: 90 }, 8],
  ['x', { title: 'y', event_date: 'someday' }, 0],
])('the search %s in %j scores %d', (text, fields, points) => {
  const score = scoreEvent(event({ event_date: LATER, ...fields }), searchTokensOf(text), NOW);
  expect(score).toBeCloseTo(points, 5);
});

test('filters by category, price and own events together', () => {
  const own = new Set(['a']);
  const jazz = event({ id: 'a', category: 'nightlife', categories: ['jazz'], price: 'Free' });
  expect(matchesLineupFilter(jazz, { which: 'my_rsvps', category: 'music' }, own)).toBe(true);
  expect(matchesLineupFilter(jazz, { which: 'free', category: 'music' }, own)).toBe(true);
  expect(matchesLineupFilter(jazz, { which: 'all', category: 'food' }, own)).toBe(false);
  // Category "all" lets the event through, so it is the missing id alone that rejects it.
  expect(matchesLineupFilter({ ...jazz, id: 'b' }, { which: 'my_rsvps', category: 'all' }, own)).toBe(false);
  expect(isFree({ price: { general: '120' }, rsvp_tiers: null })).toBe(false);
});

test('sorts today’s events first, long-running and past ones last', () => {
  const day = '2027-03-05';
  const events = [
    { id: 'weeks', event_date: '2027-01-30', end_date: '2027-04-01' },
    { id: 'days', event_date: '2027-03-03', end_date: '2027-04-01' },
    { id: 'night', event_date: day, event_time: '22:00' },
    { id: 'brunch', event_date: day, event_time: '09:00', end_time: '11:00' },
    { id: 'noon', event_date: day, event_time: '12:00' },
    { id: 'one of many', event_date: day, event_time: '12:00', stands_behind: true },
  ].map(event);
  // "brunch" must count as over at this moment to come last. "one of many" follows "night" despite
  // its earlier time, because `stands_behind` precedes the time in the key. "days" and "weeks"
  // began 2 and 34 days before, padded to 00002 and 00034 so that they compare correctly as text.
  const order = sortForLineup(events, new Date(`${day}T10:00:00Z`), day);
  expect(order.map(({ id }) => id)).toEqual(['noon', 'night', 'one of many', 'days', 'weeks', 'brunch']);
});

test('lists nearby events first each day, like events_by_time', () => {
  const [day, next] = ['2027-03-05', '2027-03-06'];
  const [soweto, capeTown] = [
    { lat: -26.25, lon: 27.85 },
    { lat: -33.92, lon: 18.42 },
  ];
  const events = [
    { id: 'near tomorrow', event_date: next, event_time: '10:00', ...soweto },
    { id: 'far', event_date: day, event_time: '12:00', ...capeTown },
    { id: 'near', event_date: day, event_time: '20:00', ...soweto },
    { id: 'since yesterday', event_date: '2027-03-04', end_date: next, ...soweto },
  ].map(event);
  // Builds on the key itself because `sortForLineup` takes no position. The copy matters: `sort`
  // works in place, and both expectations start from the same events.
  const sorted = (near: LatLon | null) => {
    const key = (one: Event) => lineupSortKey(one, new Date(`${day}T09:00:00Z`), day, near);
    return [...events].sort((a, b) => (key(a) < key(b) ? -1 : 1)).map(({ id }) => id);
  };
  // Distance ranks below the day but above the days since the start: "since yesterday" is filed
  // under today and beats "far", while "near tomorrow" stays last.
  expect(sorted({ lat: -26.2, lon: 28 })).toEqual(['near', 'since yesterday', 'far', 'near tomorrow']);
  expect(sorted(null)).toEqual(['far', 'near', 'since yesterday', 'near tomorrow']);
});

test('updates the counts of day and month when events change', () => {
  const posted = event({ event_date: '2028-02-29', category: 'music', going: 2, price: '80' });
  const days = updateDayCounts([], posted, 1);
  expect(monthStatsOf(updateDayCounts(days, { ...posted, price: '' } as Event, 1))).toEqual({
    total: 2,
    going: 4,
    categories: 1,
    hasFree: true,
  });
  // A day whose total falls to 0 is dropped instead of being kept with zeros.
  expect(updateDayCounts(days, posted, -1)).toEqual([]);
  // Ending at 04:00, before the 06:00 limit, the last night counts towards 1 March, so 2 March
  // gets no entry.
  const festival = { ...posted, end_date: '2028-03-02', end_time: '04:00' } as Event;
  const its = updateDayCounts([], festival, 1);
  expect(its.map(({ day, total, begun }) => [day, total, begun])).toEqual([
    ['2028-02-29', 1, 1],
    ['2028-03-01', 1, 0],
  ]);
  // The month adds up `begun`, not `total`, so a festival on two days is one event and its guests
  // count once.
  expect(monthStatsOf(its)).toMatchObject({ total: 1, going: 2 });
  expect(updateDayCounts(its, festival, -1)).toEqual([]);
  expect(lastDayOfMonth(monthOfDay('2028-02-03'))).toBe('2028-02-29');
  expect(dayLabel('2028-02-29', true, true)).toBe('Tuesday, 29 February, today, has events');
});

// The month of today gives ten days either side of it, here running into January; another month
// gives its own 28 days.
test.each([
  ['2026-12-24', 21, '2026-12-14', '2027-01-03'],
  ['2027-02-01', 28, '2027-02-01', '2027-02-28'],
])('for the month of %s, shows %d days in the row', (chosen, count, first, last) => {
  const days = weekStripDays(monthOfDay(chosen), '2026-12-24');
  expect([days.length, days[0], days.at(-1)]).toEqual([count, first, last]);
});
