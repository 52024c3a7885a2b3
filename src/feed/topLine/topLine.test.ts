/*
 * Tests the rules of the top line that need no backend: which event is near enough for a check-in,
 * what still counts as tonight, and how birthday events are sorted. Times and places are fixed, so
 * the results don't depend on when the tests run. Each case varies a field or two around a limit.
 */
import type { Event } from '../../data/records';
import { sortBirthdayEvents } from './birthdayEvents';
import { type CheckInEvent, nearestCheckInTarget } from './checkInTargets';
import { isEventTonight, isTonightWindow } from './tonight';

/**
 * The offset is part of the string, so 17:00 is 15:00 UTC whatever the time zone of the machine.
 */
const at = (clock: string) => new Date(`2027-03-13T${clock}:00+02:00`);
const HERE = { lat: -26.2, lon: 28.04 };
/** Returns a venue this many metres north. */
const venue = (id: string, metres: number, rest: Partial<CheckInEvent> = {}) =>
  ({
    id,
    lat: HERE.lat + metres / 111_195,
    lon: HERE.lon,
    event_date: '2027-03-13',
    ...rest,
  }) as CheckInEvent;

// Each row has a name, the events and the expected id, judged at 17:00. The limit of 500 m is
// tested from both sides, with 499 and 510.
test.each<[string, CheckInEvent[], string | undefined]>([
  ['the nearest event', [venue('a', 300), venue('b', 200)], 'b'],
  ['the first of two at one venue', [venue('a', 200), venue('b', 200)], 'a'],
  ['no event beyond 500 m', [venue('a', 510)], undefined],
  ['an event within 500 m', [venue('a', 499)], 'a'],
  ['no event tomorrow', [venue('a', 0, { event_date: '2027-03-14' })], undefined],
  ['no past event', [venue('a', 0, { event_time: '10:00', end_time: '12:00' })], undefined],
  ['no cancelled event', [venue('a', 0, { status: 'cancelled' })], undefined],
  ['an event without a date', [venue('a', 0, { event_date: null })], 'a'],
  [
    'an event running since last night',
    [venue('a', 0, { event_date: '2027-03-12', event_time: '22:00', end_time: '18:00' })],
    'a',
  ],
  ['the third day of a festival', [venue('a', 0, { event_date: '2027-03-11', end_date: '2027-03-14' })], 'a'],
])('nearestCheckInTarget: %s', (_, events, expected) =>
  expect(nearestCheckInTarget(events, HERE, at('17:00'))?.id).toBe(expected),
);

test('returns no check-in target without a position', () => {
  // The venue is at distance 0, so only the unusable position can lead to null.
  for (const position of [null, {}, { lat: Number.NaN, lon: 1 }])
    expect(nearestCheckInTarget([venue('a', 0)], position, at('17:00'))).toBeNull();
});

test('lists the remaining events of today from 15:00', () => {
  const event = (rest: Partial<Event>) =>
    isEventTonight({ event_date: '2027-03-13', ...rest } as Event, at('17:00'));
  expect(['14:59', '15:00', '23:59'].map((clock) => isTonightWindow(at(clock)))).toEqual([false, true, true]);
  // Midnight is hour 0 of the new day, so the window closes there.
  expect(isTonightWindow(at('00:00'))).toBe(false);
  expect(event({ event_time: '20:00' })).toBe(true);
  expect(event({ event_date: '2027-03-14' })).toBe(false);
  expect(event({ event_time: '09:00', end_time: '13:00' })).toBe(false);
  expect(event({ status: 'cancelled' })).toBe(false);
  const festival = { event_date: '2027-03-11', end_date: '2027-03-14', event_time: '12:00' };
  expect(event(festival)).toBe(true);
  // On its last day a festival ends with its end time: 16:00 has passed by 17:00.
  expect(event({ ...festival, end_date: '2027-03-13', end_time: '16:00' })).toBe(false);
  const weeks = { event_date: '2027-02-20', end_date: '2027-03-28', event_time: '10:00' };
  // An event that runs for weeks is judged by today's hours: closing at 16:00 it is over, closing
  // at 22:00 it is not.
  expect([{ end_time: '16:00' }, { end_time: '22:00' }].map((end) => event({ ...weeks, ...end }))).toEqual([
    false,
    true,
  ]);
});

test('sorts nearby birthday events with parties first', () => {
  // A latitude of 0 stands for an event without a position.
  const eventAt = (id: string, category: string, km: number | null, categories?: string[]) => ({
    id,
    category,
    categories,
    lat: km === null ? 0 : HERE.lat + km / 111.195,
    lon: HERE.lon,
  });
  const all = [
    eventAt('talk', 'business', 1),
    eventAt('nowhere', 'music', null),
    eventAt('far', 'party', 61),
    eventAt('jol', 'dating', 6, ['party']),
    eventAt('club', 'nightlife', 20),
    eventAt('braai', 'food', 5),
  ];
  // 'far' is dropped at 61 km, 'jol' counts as a party through its second category, and 'nowhere'
  // comes last among the parties. 'talk' follows them although it is the nearest.
  expect(sortBirthdayEvents(all, HERE).map(({ id }) => id)).toEqual([
    'braai',
    'jol',
    'club',
    'nowhere',
    'talk',
  ]);
  // Without a home no distance is known, so nothing is dropped and the parties keep their input
  // order.
  expect(sortBirthdayEvents(all, {}).map(({ id }) => id)).toEqual([
    'nowhere',
    'far',
    'jol',
    'club',
    'braai',
    'talk',
  ]);
});
