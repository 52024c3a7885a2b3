import { HOUR_MS } from '../../core/time/time';
import {
  type AdScope,
  bestTokenForScope,
  canAfford,
  fmtLeft,
  giftById,
  reachForRadius,
  redeemGift,
  requiredGiftForScope,
  tokenActive,
  tokenGrantsScope,
} from './adGifts';

test.each([
  [0, 'venue'],
  [-3, 'venue'],
  [5, 'venue'],
  [5.5, 'city'],
  [150, 'region'],
  [151, 'national'],
  [100_001, 'national'],
])('reachForRadius: %d km needs the reach "%s"', (km, reach) => expect(reachForRadius(km)).toBe(reach));

test.each<[AdScope | undefined, string, boolean, string]>([
  [undefined, 'spark', true, 'venue'],
  [{ reach: 'somewhere' }, 'spark', true, 'venue'],
  [{ reach: 'city', radiusKm: 3 }, 'blaze', true, 'city'],
  [{ radiusKm: 40 }, 'diamond', true, 'region'],
  [{ reach: 'venue', durationHours: 24 }, 'blaze', true, 'venue'],
  [{ audience: 5000 }, 'diamond', true, 'venue'],
  [{ durationHours: 200 }, 'crown', false, 'venue'],
])('requiredGiftForScope: %j needs the gift "%s"', (scope, gift, sufficient, neededReach) =>
  expect(requiredGiftForScope(scope)).toMatchObject({ gift: { id: gift }, sufficient, neededReach }),
);

test('limits a token to the scope and lifetime of its gift', () => {
  const [city, wide] = ['blaze', 'crown'].map((id) => redeemGift(giftById(id), { now: 0 }));
  expect(city.expiresAt).toBe(new Date(24 * HOUR_MS).toISOString());
  expect([24 * HOUR_MS - 1, 24 * HOUR_MS].map((now) => tokenActive(city, now))).toEqual([true, false]);
  const grants = (scope: AdScope) => tokenGrantsScope(city, scope, 1);
  expect(
    [{}, { radiusKm: 30 }, { reach: 'any' }, { radiusKm: 31 }, { reach: 'region' }, { audience: 2001 }].map(
      grants,
    ),
  ).toEqual([true, true, true, false, false, false]);
  expect(bestTokenForScope([city, wide], {}, 1)).toBe(wide);
  expect(bestTokenForScope([city, { ...city }], {}, 1)).toBe(city);
  expect(bestTokenForScope([city], { reach: 'national' }, 1)).toBeNull();
  expect(bestTokenForScope(null)).toBeNull();
  expect(() => redeemGift(null)).toThrow('redeemGift: no gift');
});

test('canAfford compares the balance with the price', () =>
  expect([50, 49, '200', undefined].map((coins) => canAfford(coins, giftById('spark')))).toEqual([
    true,
    false,
    true,
    false,
  ]));

test.each([
  [30_000, '1m left'],
  [59 * 60_000, '59m left'],
  [HOUR_MS, '1h left'],
  [23.9 * HOUR_MS, '23h left'],
  [47.9 * HOUR_MS, '1d left'],
  [0, 'expired'],
])('fmtLeft: %d ms is "%s"', (left, text) =>
  expect(fmtLeft(new Date(left).toISOString(), new Date(0))).toBe(text),
);
