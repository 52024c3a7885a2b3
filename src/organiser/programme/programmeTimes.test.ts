/*
 * Tests which typed times findTimeProblem accepts; the first time is valid, so the second decides.
 */
import { findTimeProblem } from './programmeTimes';

test.each([
  ['20:00', true],
  ['8 pm', true],
  ['24:00', true],
  ['', true],
  ['late', true],
  ['25:00', false],
  ['20:75', false],
])('for a set time of "%s", is valid: %s', (time, isValid) =>
  expect(findTimeProblem('20:00', time) === null).toBe(isValid),
);
