/*
 * Checks the estimate for twelve guests against the forms a price can take: missing, plain text,
 * JSON, an object of named prices, and separate tiers.
 */
import { formatRand } from '../../core/money/testing';
import type { Event } from '../../data/records';
import { expectedRevenueOf } from './revenue';

// "other" must not count as a price: "10 tables" would parse as 10 and undercut the presale price
// of 50.
test.each([
  [null, 'Free', 'No entry fee'],
  ['0', 'Free', 'No entry fee'],
  ['R150', 'Free', 'No entry fee'],
  ['{not json', 'Free', 'No entry fee'],
  [{ general: '0', vip: '300' }, 'Free', 'No entry fee'],
  ['180', 'R 2,160', '12 × R 180'],
  ['{"general": 150, "vip": 300}', 'R 1,800', '12 × R 150'],
  [{ Presale: '50', Door: '80', other: '10 tables' }, 'R 600', '12 × R 50'],
  [{ general: '', vip: '99.50' }, 'R 1,194', '12 × R 99.50'],
])('calculates the revenue of twelve guests at %j', (price, value, note) => {
  expect(expectedRevenueOf({ price } as Event, 12, formatRand)).toEqual({ value, note });
});

// "FREE" parses to 0, so the cheapest tier decides, and a tier of 0 makes entry free. A price of
// 150 wins even over a tier of 50.
test.each([
  ['FREE', [900, 50], '12 × R 50'],
  ['FREE', [900, 0], 'No entry fee'],
  ['150', [900, 50], '12 × R 150'],
])('calculates the revenue at price %j with tiers %j', (price, prices, note) => {
  const rsvp_tiers = prices.map((tierPrice) => ({
    id: `${tierPrice}`,
    name: `${tierPrice}`,
    price: tierPrice,
  }));
  expect(expectedRevenueOf({ price, rsvp_tiers } as Event, 12, formatRand).note).toBe(note);
});
