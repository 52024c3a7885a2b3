import { shortCount } from './shortCount';

test.each([
  [0, '0'],
  [999, '999'],
  [1000, '1.0K'],
  [1500, '1.5K'],
  [999_949, '999.9K'],
  [999_950, '1.0M'],
  [2_500_000, '2.5M'],
])('shortCount(%i) is %s', (count, expected) => expect(shortCount(count)).toBe(expected));
