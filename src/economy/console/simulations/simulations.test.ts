/*
 * Pins the figures of the two forecasts and checks that a repeated coronation doesn't duplicate
 * its seal. The forecasts run against the real EconomyConfig, so changing its velocity weight can
 * break the expected index values.
 */
import { EconomyConfig } from '../../../data/economy/economyConfig';
import { NeuralMesh } from './neuralMesh';
import { SaturationSimulator } from './saturationSimulator';

const LATE = 'Slight latency increase in physical check-in synchronization logs';
const HIGH = 'Voru-Equity velocity high. Potential contribution dilution detected';
const FINE = 'None. Platform economy maintains optimal stability.';

// The rows cover the edges: 500,000 users are not yet above the latency limit, 100,000 stay under
// the index limit of 1.15, and 70,000,000 would give a stability of 0.63 without the floor.
test.each([
  [1_000_000, 0.975, [LATE, HIGH], 0.62, '97.5%', 'index is 1.29.'],
  [500_000, 0.978, [HIGH], 0.68, '97.8%', 'index is 1.17.'],
  [100_000, 0.98, [FINE], 0.74, '98.0%', 'index is 1.074.'],
  [70_000_000, 0.65, [LATE, HIGH], 0.04, '65.0%', 'index is 17.85.'],
])(
  'simulates an economic stress test with %d users',
  async (users, stability, bottlenecks, tweak, ...expectedTexts) => {
    const result = await SaturationSimulator.runEconomicStressTest(users);
    // toMatchObject ignores other properties, but the bottlenecks array must match in length and
    // order.
    expect(result).toMatchObject({ stability_rating: stability, bottlenecks });
    expect(result.recommended_adjustments.multiplier_tweaks.SOCIAL_RESONANCE).toBe(tweak);
    for (const expectedText of expectedTexts) expect(result.simulation_outcome).toContain(expectedText);
  },
);

// The letters of 'ZA Summer Strike' sum to 1478. Like 294 for 'abc', that leaves 2 when divided by
// 4, so both names share the same texts.
test.each([
  ['ZA Summer Strike', 40_000, 0.9],
  ['abc', 100_000, 0.95],
])('simulates the market launch of %s', async (name, projected_users, hype_score) => {
  expect(await SaturationSimulator.simulateMarketLaunch(name)).toEqual({
    projected_users,
    hype_score,
    strategic_decree: 'Harden RLS policy caching thresholds before peak event hours.',
    launch_visual_theme: 'Neon Cyberpunk',
  });
});

test('adds the coronation seal only once', async () => {
  await NeuralMesh.performCoronation();
  await NeuralMesh.performCoronation();
  expect(EconomyConfig.version).toBe('Sovereign-1.0');
  expect(EconomyConfig.topology.core.filter((entry) => entry === 'CORONATION_SEAL_ACTIVE')).toHaveLength(1);
});
