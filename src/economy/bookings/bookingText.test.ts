/*
 * Checks the price estimate and the wording of scheduled times, including when the day of writing
 * is added.
 */
import { localDay } from '../../core/time/time';
import { estimatedPriceOf, scheduledTimeText } from './bookingText';

test.each([
  [100, 250, 175],
  [100, 251, 176],
  [null, null, 0],
  [null, 300, 150],
])('for %s to %s, estimates a price of %d', (price_min, price_max, rand) =>
  expect(estimatedPriceOf({ price_min, price_max })).toBe(rand),
);

// All rows were written long before today, so the unchanged texts show that a date such as "2/1"
// or the word "Flexible" suppresses the suffix.
test.each([
  ['2027-01-02 09:00', 'Sat, 02 Jan, 09:00'],
  ['2 Jan, 9am', '2 Jan, 9am'],
  ['2/1, 9-11', '2/1, 9-11'],
  ['02-01-2026', '02-01-2026'],
  ['2027-13-02 09:00', '2027-13-02 09:00'],
  ['Flexible', 'Flexible'],
  [null, ''],
])('formats the scheduled time "%s" as "%s"', (scheduledAt, text) =>
  expect(scheduledTimeText(scheduledAt, '2026-01-04T08:00:00Z', localDay())).toBe(text),
);

test('adds the date on which "tomorrow" was written', () => {
  // 23:30 UTC counts as 5 January only in a zone ahead of UTC, so this result depends on the zone
  // `localDay` uses.
  expect(scheduledTimeText('Tomorrow 14:00', '2026-01-04T23:30:00Z', localDay())).toBe(
    'Tomorrow 14:00 (written on Mon, 05 Jan)',
  );
  expect(scheduledTimeText('Tomorrow 9-11', '2026-01-04T08:00:00Z', localDay())).toBe(
    'Tomorrow 9-11 (written on Sun, 04 Jan)',
  );
  expect(scheduledTimeText('Tomorrow 14:00', new Date().toISOString(), localDay())).toBe('Tomorrow 14:00');
});
