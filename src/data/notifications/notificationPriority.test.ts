import { isQuietHours, shouldInterrupt } from './notificationPriority';

const at = (time: string) => new Date(`2026-12-23T${time}:00`);

test.each([
  ['22:00', {}, true],
  ['07:59', {}, true],
  ['08:00', {}, false],
  ['21:59', {}, false],
  ['00:59', { quietStart: 1, quietEnd: 5 }, false],
  ['01:00', { quietStart: 1, quietEnd: 5 }, true],
  ['05:00', { quietStart: 1, quietEnd: 5 }, false],
  ['12:00', { quietStart: 9, quietEnd: 9 }, true],
  ['23:00', { quietEnabled: false }, false],
  ['22:30', { quietStart: Number.NaN }, true],
])('isQuietHours at %s with %j: %s', (time, settings, quiet) =>
  expect(isQuietHours(at(time), settings)).toBe(quiet),
);

test.each([
  ['profile_view', '12:00', false],
  ['message', '23:00', true],
  ['event_cancelled', '23:00', true],
  ['rsvp', '23:00', false],
  ['rsvp', '12:00', true],
])('shouldInterrupt for %s at %s: %s', (type, time, interrupts) =>
  expect(shouldInterrupt(type, at(time))).toBe(interrupts),
);
