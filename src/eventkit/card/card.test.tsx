import { timeLeft } from '../../core/time/timeLeft';
import {
  capacityText,
  cardLabel,
  cardTitle,
  countdownText,
  crewGoingText,
  heatText,
  reactionEmojis,
  recurrenceLabel,
  scheduleText,
  tourLabel,
} from './cardText';
import { isNearEventDate } from './cardTime';
import type { CardEvent } from './props';

const event = (fields: object) => fields as CardEvent;

test.each([
  ['its own title', { title: 'Deep End', description: 'All night.' }, 'Deep End'],
  [
    'the first sentence without a title',
    { title: '', description: 'All night. Bring friends.' },
    'All night',
  ],
  ['a default without title and description', { title: '', description: null }, 'Upcoming Yolv'],
])('cardTitle uses %s', (_, fields, title) => expect(cardTitle(fields)).toBe(title));

test('cardLabel describes the whole card', () =>
  expect(cardLabel(event({ title: 'Deep End', event_date: '2026-03-14', venue_name: 'The Yard' }))).toBe(
    'Deep End, 14 Mar 2026, at The Yard',
  ));

test.each([
  [3 * 24 * 60 + 5 * 60, '3d 5h'],
  [5 * 60 + 59, '5h away'],
  [40, '40m away'],
  [0.5, '1m away'],
  [0, ''],
])('countdownText %d minutes before the start is "%s"', (minutes, text) =>
  expect(countdownText(timeLeft(minutes * 60_000, 0))).toBe(text),
);

test.each([
  [{ recurrence_type: 'weekly', next_occurrence: '2026-03-14' }, 'WEEKLY SERIES · NEXT 14 MAR'],
  [
    { recurrence_type: 'weekly', recurrence_interval: 2, next_occurrence: '2026-03-14' },
    'EVERY 2 WEEKS · NEXT 14 MAR',
  ],
  // The interval is left over from another recurrence type.
  [{ recurrence_type: 'annually', recurrence_interval: 3 }, 'ANNUAL EVENT'],
  [{ recurrence_type: 'custom' }, 'EVENT SERIES'],
  [{ recurrence_type: 'daily' }, 'RECURRING'],
  [{ recurrence_type: '__proto__' }, 'RECURRING'],
])('seriesLabel of %j is %s', (fields, label) => expect(recurrenceLabel(event(fields))).toBe(label));

test.each([
  [{ _isTourCard: true, _tourStopCount: 4, _tourCityCount: 3 }, 'TOUR · 4 STOPS · 3 CITIES'],
  [{ _isTourCard: true, _tourStopCount: 2, _tourCityCount: 1 }, 'TOUR · 2 STOPS'],
  [{ _isTourCard: true, _tourStopCount: 1, _tourCityCount: 1 }, ''],
  [{}, ''],
])('tourLabel of %j is "%s"', (fields, label) => expect(tourLabel(event(fields))).toBe(label));

test('uses singular and plural for followed people who are going', () =>
  expect([1, 2].map(crewGoingText)).toEqual([
    '1 person you follow is going',
    '2 people you follow are going',
  ]));

test.each([
  [
    'some spots left',
    { capacity: 10, going: 4 },
    { going: 4, percent: 40, left: '6 spots left', isFull: false, isLow: false },
  ],
  [
    'more guests than spots',
    { capacity: 10, going: 12 },
    { going: 12, percent: 100, left: 'Full', isFull: true, isLow: false },
  ],
  [
    'marked as sold out',
    { capacity: 10, going: 4, is_sold_out: true },
    { going: 4, percent: 40, left: 'Full', isFull: true, isLow: false },
  ],
  [
    'the last 20 percent',
    { capacity: 10, going: 8 },
    { going: 8, percent: 80, left: '2 spots left', isFull: false, isLow: true },
  ],
  ['no limit', { capacity: null, going: 4 }, null],
])('capacityText: %s', (_, fields, expected) => expect(capacityText(event(fields))).toEqual(expected));

test.each([
  ['many are going', { going: 20, capacity: 30 }, 'Filling fast'],
  ['most spots are free', { going: 20, capacity: 2000 }, 'Catching on'],
  ['the event is full', { going: 20, capacity: 20 }, null],
  ['the event has no capacity', { going: 20, capacity: null }, null],
  // Another row of the card shows the people who are there.
  ['guests are checked in', { going: 20, capacity: 30, here_count: 3 }, 'Filling fast'],
])('heatText: %s', (_, fields, text) => expect(heatText(event(fields))).toBe(text));

test.each([
  ['fire heart hype', 'gem', '🔥❤️🙌'],
  ['👏 of-old', null, '👏of-old'],
  [null, 'gem', '💎'],
  [null, null, '✨'],
])("shows the reactions %j with the viewer's own %s as %s", (summary, mine, expected) =>
  expect(reactionEmojis(summary, mine)).toBe(expected),
);

test.each([
  [['20:00'], '1 schedule slot · 20:00'],
  [['20:00', '21:30', '23:00'], '3 schedule slots · 20:00, 21:30 …'],
  [[null, null], '2 schedule slots'],
])('scheduleText of %j is %s', (times, expected) =>
  expect(scheduleText(times.map((time) => ({ time })))).toBe(expected),
);

const NOON = new Date(2026, 2, 14, 12);

test.each([
  ['2026-03-11', false],
  ['2026-03-13', true],
  ['2026-03-15', true],
  ['2026-03-16', false],
  [null, true],
])('people may be at an event on %s: %s', (event_date, isAround) =>
  expect(isNearEventDate(event({ event_date }), NOON)).toBe(isAround),
);
