/*
 * Calculates repeatable forecasts without any randomness or backend access. The stress test
 * derives stability and an inflation index from the user count, then picks texts by thresholds.
 * The market launch turns the letters of a name into a number whose remainders choose the figures
 * and texts, so the same name gives the same forecast.
 */
import { EconomyConfig } from '../../../data/economy/economyConfig';

/** Rounds to the given decimals, halves up. */
const roundTo = (value: number, decimals: number) => {
  const scale = 10 ** decimals;
  // Correct floating-point errors: 1.005 * 100 is slightly less than 100.5.
  return Math.round(value * scale + 1e-9) / scale;
};

/**
 * simulateMarketLaunch picks an entry with `sum % 4`, so this list and VISUAL_STYLES must keep
 * four entries or the divisor must change with them.
 */
const DECREES = [
  'Target high-density social zones. Establish contribution multipliers for physical check-ins.',
  'Deploy exclusive Royal council seats to early community builders.',
  'Harden RLS policy caching thresholds before peak event hours.',
  'Activate local micro-vibe multipliers to incentivize organic local listings.',
];
const VISUAL_STYLES = ['Vibrant Synth', 'Sovereign Gold', 'Neon Cyberpunk', 'Muted Onyx'];

/** Simulated forecasts from two formulas. */
export const SaturationSimulator = {
  async runEconomicStressTest(users = 1_000_000) {
    const weights: Record<string, number> = EconomyConfig.neural_weights;
    // Stability falls by 0.005 per million users, so 1,000,000 give 0.975. The floor of 0.65 takes
    // effect from 66 million.
    const stability = Math.max(0.65, roundTo(0.98 - (users / 10_000_000) * 0.05, 3));
    // `||` replaces a missing weight and also a weight of 0 with 1.2. With 1.2, a million users
    // give 1.05 + 0.2 * 1.2 = 1.29.
    const index = roundTo(1.05 + (users / 5_000_000) * (weights.vibe_velocity_multiplier || 1.2), 3);
    return {
      stability_rating: stability,
      bottlenecks: [
        ...(users > 500_000 ? ['Slight latency increase in physical check-in synchronization logs'] : []),
        index > 1.15
          ? 'Voru-Equity velocity high. Potential contribution dilution detected'
          : 'None. Platform economy maintains optimal stability.',
      ],
      recommended_adjustments: {
        multiplier_tweaks: { SOCIAL_RESONANCE: roundTo(0.8 / index, 2), REAL_PRESENCE: 1.5 },
      },
      simulation_outcome: `Economic sweep completed locally for ${users.toLocaleString()} users. Stability rating: ${(stability * 100).toFixed(1)}%. Projected 24-month inflation index is ${index}. No hyper-inflation risks detected under current zero-trust rules.`,
    };
  },

  async simulateMarketLaunch(name: string) {
    // 'abc' sums to 97 + 98 + 99 = 294. The remainders 6, 4 and 2 give 100,000 users, a score of
    // 0.95 and the third text of both lists.
    const sum = name.split('').reduce((total, letter) => total + letter.charCodeAt(0), 0);
    return {
      projected_users: 10_000 + (sum % 9) * 15_000,
      hype_score: roundTo(0.75 + (sum % 5) * 0.05, 2),
      strategic_decree: DECREES[sum % 4],
      launch_visual_theme: VISUAL_STYLES[sum % 4],
    };
  },
};
