import { rand } from '../../core/money/testing';
import type { Event } from '../../data/records';
import { revenueOf } from './revenue';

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
])('twelve guests at %j', (price, value, note) => {
  expect(revenueOf({ price } as Event, 12, rand)).toEqual({ value, note });
});

test.each([
  ['FREE', [900, 50], '12 × R 50'],
  ['FREE', [900, 0], 'No entry fee'],
  ['150', [900, 50], '12 × R 150'],
])('twelve guests at %j with tiers of %j', (price, prices, note) => {
  const rsvp_tiers = prices.map((one) => ({ id: `${one}`, name: `${one}`, price: one }));
  expect(revenueOf({ price, rsvp_tiers } as Event, 12, rand).note).toBe(note);
});
