/*
 * Checks the exact wording of dates, including the four-letter "Sept".
 */
import { longDate, shortDate, weekdayName } from './dates';

test('formats days in short and long form', () => {
  const day = '2026-09-03';
  expect([
    shortDate(day),
    shortDate(day, { weekday: true }),
    shortDate(day, { weekday: true, year: true }),
    longDate(day),
    longDate(`${day}T20:00`, { year: true }),
    weekdayName(day),
  ]).toEqual([
    '03 Sept',
    'Thu, 03 Sept',
    'Thu, 03 Sept 2026',
    'Thursday, 3 September',
    'Thursday, 3 September 2026',
    'Thursday',
  ]);
  // 30 February is well formed but does not exist. Four invalid inputs through three functions
  // give 12 empty strings.
  expect(
    [null, '', 'soon', '2026-02-30'].flatMap((none) => [shortDate(none), longDate(none), weekdayName(none)]),
  ).toEqual(Array(12).fill(''));
});
