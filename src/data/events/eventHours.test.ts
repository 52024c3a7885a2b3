import { canSetReminder, closedReason, isDoorClosed, isDoorOpen, isOver } from './eventHours';

const evening = { event_date: '2026-03-14', event_time: '20:00', end_date: null, end_time: null };

test.each([
  ['an hour after its end', { end_time: '23:00' }, '2026-03-15T00:00', true],
  ['an hour before its end after midnight', { end_time: '04:00' }, '2026-03-15T03:00', false],
  ['at noon, with an end at 14:00', { event_time: '23:00', end_time: '14:00' }, '2026-03-15T12:00', false],
  ['before 4:00 without an end time', {}, '2026-03-15T03:59', false],
  ['in the evening after a morning start', { event_time: '09:00' }, '2026-03-14T23:00', false],
  ['after 4:00 without an end time', {}, '2026-03-15T04:01', true],
  ['on its last day', { end_date: '2026-03-16' }, '2026-03-16T12:00', false],
  ['without a date', { event_date: null }, '2030-01-01T00:00', false],
])('isOver %s', (_, times, now, over) => expect(isOver({ ...evening, ...times }, new Date(now))).toBe(over));

test.each([
  ['2026-03-15T04:59', false],
  ['2026-03-15T05:01', true],
])('isDoorClosed after a night until 23:00, at %s: %s', (now, isShut) =>
  expect(isDoorClosed({ ...evening, end_time: '23:00' }, new Date(now))).toBe(isShut),
);

test.each([
  ['2026-03-14T17:59', false],
  ['2026-03-14T18:00', true],
  ['2026-03-15T00:30', true],
  ['2026-03-15T10:01', false],
])('isDoorOpen for a night without an end, at %s: %s', (now, isOpen) =>
  expect(isDoorOpen(evening, new Date(now))).toBe(isOpen),
);

test.each([
  ['published', null],
  ['cancelled', 'This Yolv was cancelled'],
  ['deleted', 'This Yolv is no longer here'],
])('closedReason of an event that is %s', (status, reason) =>
  expect(closedReason({ ...evening, status }, new Date('2026-03-14T12:00'))).toBe(reason),
);

test.each<[string | null, string, boolean]>([
  [null, '2026-03-13T22:00', true],
  [null, '2026-03-14T18:59', true],
  [null, '2026-03-14T19:00', false],
  ['14:00', '2026-03-14T13:30', true],
  ['14:00', '2026-03-14T14:00', false],
])('canSetReminder for a start at %s, at %s: %s', (event_time, now, takes) =>
  expect(canSetReminder({ event_date: '2026-03-14', event_time }, new Date(`${now}+02:00`))).toBe(takes),
);
