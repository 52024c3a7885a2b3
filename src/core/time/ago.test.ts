/*
 * Checks the ages at the edges between units, against a fixed current time.
 */
import { formatAge, timeAgo } from './ago';

const NOW = Date.parse('2027-01-08T20:00:00Z');

// After 119 seconds the age is "1m", which `timeAgo` still words as "just now".
test.each([
  [-30, 'just now'],
  [119, 'just now'],
  [120, '2m ago'],
  [3599, '59m ago'],
  [3600, '1h ago'],
  [86_400, '1d ago'],
])('timeAgo after %i seconds is %s', (seconds, expected) =>
  expect(timeAgo(new Date(NOW - seconds * 1000).toISOString(), NOW)).toBe(expected),
);

test('returns an empty age for an invalid time', () =>
  expect([formatAge(null, NOW), timeAgo('soon', NOW)]).toEqual(['', '']));
