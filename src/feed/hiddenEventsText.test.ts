/*
 * Checks that the wording follows the count, the period and the kind of limit, and that a missing
 * count gives null instead of a text.
 */
import { hiddenEventsText } from './hiddenEventsText';

test.each([
  ['tonight', { total: 2, is_tonight: true, is_adult: true }, true, '2 events near you tonight are 18+'],
  ['this week', { total: 1, is_tonight: false, is_adult: true }, true, '1 event near you this week is 18+'],
  ['anywhere', { total: 2, is_tonight: true, is_adult: false }, false, '2 events tonight have an age limit'],
  ['none', undefined, true, null],
])('hiddenEventsText: %s', (_, hidden, isNear, text) => expect(hiddenEventsText(hidden, isNear)).toBe(text));
