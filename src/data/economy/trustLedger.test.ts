import { starRating, type TrustFigures, TrustLedger, trustOf, trustText } from './trustLedger';

const NOW = Date.parse('2026-12-24T12:00:00Z');
const daysAgo = (days: number) => new Date(NOW - days * 86_400_000).toISOString();

test.each<[string, Partial<TrustFigures>, number | undefined, number]>([
  ['nothing is known', {}, undefined, 50],
  ['some follow them', { followers_count: 10 }, undefined, 50.15],
  ['they were away for a month', { followers_count: 10, last_active_at: daysAgo(30) }, undefined, 25.15],
  ['their followers are trusted', { followers_count: 10 }, 20, 53],
  ['a stored 0 is nothing known', { social_integrity_score: 0, base_trust_index: 0 }, 0, 50],
  ['more than enough', { social_integrity_score: 100, base_trust_index: 100 }, 500, 100],
  ['a clock that runs ahead', { last_active_at: daysAgo(-30) }, undefined, 100],
])('trust when %s', (_, known, aggregate, score) => {
  const nothing = {
    social_integrity_score: null,
    last_active_at: null,
    base_trust_index: null,
    followers_count: null,
  };
  expect(trustOf({ ...nothing, ...known }, aggregate, NOW)).toBe(score);
});

test.each([
  [-1, 'Bronze'],
  [Number.NaN, 'Bronze'],
  [39.99, 'Bronze'],
  [40, 'Silver'],
  [66, 'Gold'],
  [86, 'Platinum'],
  [100, 'Platinum'],
])('%d is %s', (score, tier) => expect(TrustLedger.getProviderTier(score).tier).toBe(tier));

test.each([
  [-20, 1],
  [0, 1],
  [12.5, 2],
  [50, 3],
  [62.5, 4],
  [87.5, 5],
  [140, 5],
])('%d has %d stars', (score, stars) => expect(starRating(score)).toBe(stars));

test('trust is written with one decimal at most', () =>
  expect([84.5, 56.2489, 100].map(trustText)).toEqual(['84.5', '56.2', '100']));
