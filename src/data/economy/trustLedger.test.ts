import { starRating, TrustLedger } from './trustLedger';

test.each([
  [-1, 'Bronze'],
  [Number.NaN, 'Bronze'],
  [39.99, 'Bronze'],
  [40, 'Silver'],
  [66, 'Gold'],
  [86, 'Platinum'],
  [100, 'Platinum'],
])('getProviderTier: %d is %s', (score, tier) => expect(TrustLedger.getProviderTier(score).tier).toBe(tier));

test.each([
  [-20, 1],
  [0, 1],
  [12.5, 2],
  [50, 3],
  [62.5, 4],
  [87.5, 5],
  [140, 5],
])('starRating: %d gives %d stars', (score, stars) => expect(starRating(score)).toBe(stars));
