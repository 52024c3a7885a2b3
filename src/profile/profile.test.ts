/*
 * Table tests for the calculations and parsers behind the profile: XP levels, birth year, city and
 * picture crop. Many rows sit right at a limit, where a change in rounding or comparison shows
 * first.
 */
import { cityOfLocation } from '../core/cityOfLocation';
import { cropArea, hasAspectRatio } from '../shell/pictures/cropArea';
import { parseBirthYear } from './edit/birthYear';
import { xpProgressOf } from './sections/xpProgressOf';

// Level 99 runs from 98² × 50 = 480,200 to 99² × 50 = 490,050 XP. One XP before its end already
// rounds to 100 percent, although 1 XP is missing.
test.each([
  [0, { level: 1, percent: 0, toNext: 50 }],
  [49, { level: 1, percent: 98, toNext: 1 }],
  [50, { level: 2, percent: 0, toNext: 150 }],
  [99 ** 2 * 50 - 1, { level: 99, percent: 100, toNext: 1 }],
  [99 ** 2 * 50, { level: 100, percent: 100, toNext: 0 }],
])('calculates the level for %d XP', (xp, progress) => expect(xpProgressOf(xp)).toEqual(progress));

// null means that no year was given, undefined that the year is refused. With 2025 passed in, 2012
// is the latest year accepted.
test.each([
  ['1998', 1998],
  [' 1998 ', 1998],
  ['', null],
  ['0', null],
  ['soon', null],
  ['1900', undefined],
  ['2013', undefined],
  ['2012', 2012],
])('parses the birth year %j', (text, year) => expect(parseBirthYear(text, 2025)).toBe(year));

test.each([
  ['Maboneng, Johannesburg', 'Durban', 'Johannesburg'],
  ['cape town, South Africa', null, 'Cape Town'],
  ['At my gran, second floor', 'Durban', 'Durban'],
  ['Lusaka, Zambia', null, 'Lusaka'],
  [' , ', 'Durban', null],
])('extracts the city from %j, before: %j', (location, oldCity, city) =>
  expect(cityOfLocation(location, oldCity)).toBe(city),
);

const wide = { width: 400, height: 200 };
// The largest square in 400 × 200 has sides of 200. Centred on x = 900 it would leave the picture,
// so it is moved back to start at 200. Zoom 2 halves both sides.
test.each([
  ['the middle', [1, 1], { x: 200, y: 100 }, 1, { x: 100, y: 0, width: 200, height: 200 }],
  ['within its edges', [1, 1], { x: 900, y: -9 }, 1, { x: 200, y: 0, width: 200, height: 200 }],
  ['closer', [1, 1], { x: 200, y: 100 }, 2, { x: 150, y: 50, width: 100, height: 100 }],
  ['a 16:9 area', [16, 9], { x: 0, y: 0 }, 1, { x: 0, y: 0, width: 3200 / 9, height: 200 }],
] as const)('crops a picture: %s', (_, shape, middle, zoom, area) => {
  const cropped = cropArea(wide, shape, middle, zoom);
  expect(cropped).toEqual(area);
  expect(hasAspectRatio(cropped, shape)).toBe(true);
  expect(hasAspectRatio(wide, shape)).toBe(false);
});
