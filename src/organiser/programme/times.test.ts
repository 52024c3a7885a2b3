/*
 * Tests which typed times faultOfTimes accepts next to a valid 20:00.
 */
import { faultOfTimes } from './times';

test.each([
  ['20:00', true],
  ['8 pm', true],
  ['24:00', true],
  ['', true],
  ['late', true],
  ['25:00', false],
  ['20:75', false],
])('a set at "%s" can be stored: %s', (typed, can) =>
  expect(faultOfTimes('20:00', typed) === null).toBe(can),
);
