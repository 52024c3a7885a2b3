/*
 * Pins down how lift times are worded, which seat counts are taken and how long an event's lifts
 * accept riders.
 */
import type { Event } from '../../data/records';
import { takesRiders } from '../when';
import { seatsOf, timeLabel } from './liftText';

// The labels are two hours ahead of UTC and cover both twelves: 22:05Z is 00:05 there, which must
// read 12:05 AM and not 0:05.
test.each([
  ['', ''],
  ['2026-12-24T22:05:00Z', '12:05 AM'],
  ['2026-12-24T10:30:00Z', '12:30 PM'],
  ['2026-12-24T18:05:00Z', '8:05 PM'],
])('timeLabel: %s', (timestamp, label) => expect(timeLabel(timestamp)).toBe(label));

test('a car takes one to ten riders', () => {
  // parseInt ignores the space in '4 '.
  expect(['0', '1', '10', '11', '', 'x', '4 '].map(seatsOf)).toEqual([null, 1, 10, null, null, null, 4]);
});

test.each([
  ['a night', '2026-12-24', [true, false, false]],
  ['a festival, whose camp site empties on the morning after', '2026-12-22', [true, true, false]],
])('lifts are there until everybody is home: from %s', (_, event_date, shown) => {
  // Both cases end at 01:00 on the 25th and differ only in their start, so at 10:00 that morning
  // only the one begun on the 22nd still takes riders.
  const event = { event_date, event_time: '20:00', end_date: '2026-12-25', end_time: '01:00' } as Event;
  const times = ['2026-12-25T01:30+02:00', '2026-12-25T10:00+02:00', '2026-12-26T01:30+02:00'];
  expect(times.map((time) => takesRiders(event, Date.parse(time)))).toEqual(shown);
});
