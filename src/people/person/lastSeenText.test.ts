/*
 * Pins the switch from an age to a date at exactly seven days, with the local day deciding the
 * year.
 */
import { lastSeenText } from './lastSeenText';

const NOW = Date.parse('2027-03-20T18:00:00Z');

test.each([
  ['2027-03-20T17:48:00Z', '12m ago'],
  ['2027-03-13T19:00:00Z', '6d ago'],
  ['2027-03-13T18:00:00Z', '13 Mar'],
  ['2026-12-31T23:00:00Z', '01 Jan'],
  ['2026-11-02T12:00:00Z', '02 Nov 2026'],
])('formats last seen %s as %s', (moment, expected) => expect(lastSeenText(moment, NOW)).toBe(expected));
