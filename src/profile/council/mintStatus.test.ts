import { mintStatusOf } from './mintStatus';

test.each([
  [0, 1, 2_100_000],
  [2_099_999, 1, 2_100_000],
  [2_100_000, 2, 4_200_000],
])('returns for a supply of %i phase %i, ending at %i', (totalSupply, phase, nextHalving) =>
  expect(mintStatusOf(totalSupply)).toEqual({ totalSupply, phase, nextHalving, burnRate: 5 }),
);
