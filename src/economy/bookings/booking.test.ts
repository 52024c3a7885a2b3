/*
 * Pins the price estimate (null counts as 0, halves round up: 175.5 becomes 176) and the rule that
 * only valid dates are reformatted.
 */
import { estimateOf, whenText } from './booking';

test.each([
  [100, 250, 175],
  [100, 251, 176],
  [null, null, 0],
  [null, 300, 150],
])('between %s and %s it costs %d', (price_min, price_max, rand) =>
  expect(estimateOf({ price_min, price_max })).toBe(rand),
);

test.each([
  ['2027-01-02 09:00', 'Sat, 02 Jan, 09:00'],
  ['Saturday morning', 'Saturday morning'],
  ['2027-13-02 09:00', '2027-13-02 09:00'],
  [null, ''],
])('"%s" reads "%s"', (typed, text) => expect(whenText(typed)).toBe(text));
