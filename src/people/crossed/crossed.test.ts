import { fmtAge } from './fmtAge';

const NOW = Date.parse('2027-01-08T20:00:00Z');

test.each([
  [119, 'just now'],
  [120, '2m ago'],
  [29 * 86_400, '29d ago'],
  [30 * 86_400, '1mo ago'],
  [400 * 86_400, '13mo ago'],
  [-5, 'just now'],
])('formats an age of %i seconds as %s', (seconds, expected) =>
  expect(fmtAge(new Date(NOW - seconds * 1000).toISOString(), NOW)).toBe(expected),
);

test('returns no age for an invalid time', () =>
  expect([fmtAge(null, 0), fmtAge('soon', 0)]).toEqual(['', '']));
