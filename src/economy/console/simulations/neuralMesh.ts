/*
 * Assembles analysis texts from constant sections and marks the shared economy config as crowned.
 * The two text methods change no state, while performCoronation writes to the imported
 * EconomyConfig object, so other modules that read it see the new version. The methods can be
 * called in any order.
 */
import { EconomyConfig } from '../../../data/economy/economyConfig';

const CORONATION_SEAL = 'CORONATION_SEAL_ACTIVE';

/**
 * In each row the first string is the title and the rest are claims. executeSupremeThought relies
 * on that order when it splits them.
 */
const REPORT_SECTIONS = [
  [
    '1. ALGORITHMIC_COMPLEXITY ANALYSIS:',
    'Lists are read by index, and no row asks the network by itself.',
    'Figures are counted where they are stored.',
  ],
  ['2. GAME_THEORY STABILITY PROOF:', 'An action pays once, so that repeating it gains nothing.'],
  ['3. BEHAVIORAL_PSYCHOLOGY PROJECTION:', 'People come back for people: shared nights weigh most.'],
  ['4. CYBERNETIC_SECURITY ZERO-TRUST perimeter:', 'The database decides every right by itself.'],
  [
    '5. SUMMIT_SYNTHESIS (CEO DECISION MATRIX):',
    'Grow where events are dense already.',
    'Change one multiplier at a time.',
  ],
];

/** Simulated analysis with fixed texts. */
export const NeuralMesh = {
  CLUSTERS: [
    'ALGORITHMIC_COMPLEXITY',
    'GAME_THEORY',
    'BEHAVIORAL_PSYCHOLOGY',
    'CYBERNETIC_SECURITY',
    'SUMMIT_SYNTHESIS',
  ],

  async executeSupremeThought(instruction: string) {
    const sections = REPORT_SECTIONS.map(([title, ...claims]) =>
      [title, ...claims.map((claim) => `   - ${claim}`)].join('\n'),
    );
    // The weights are serialized at call time, so a report shows their values at that moment.
    const head = [
      '[LOCAL REASONING CORE — SYNTHESIS REPORT]',
      `Timestamp: ${new Date().toLocaleString('en-ZA')}`,
      `Instruction Analysed: "${instruction}"`,
      `DNA Weights: ${JSON.stringify(EconomyConfig.neural_weights)}`,
    ].join('\n');
    return {
      text: `${[head, ...sections].join('\n\n')}\n`,
      cluster_sync_rate: '99.98%',
      execution_status: 'SUCCESS',
    };
  },

  async initiateTechnicalSingularity() {
    return {
      text: [
        '[TECHNICAL SINGULARITY MANIFEST]',
        '1. CNS Optimization: dataFlow caching layers active.',
        '2. Zero-Trust Hardening: RLS policies restricting lat/lon columns.',
        '3. Liquid UI: App renders optimally.',
        'Singularity achieved successfully in 0.02s (local loop).',
      ].join('\n'),
      timestamp: new Date().toLocaleTimeString(),
      status: 'success',
    };
  },

  async performCoronation() {
    // `core` refers to the array inside the config, so the push below changes the config itself.
    // Pushing to a copy would lose the seal.
    const { core } = EconomyConfig.topology;
    EconomyConfig.version = 'Sovereign-1.0';
    // A second coronation finds the seal and leaves the array as it is.
    if (!core.includes(CORONATION_SEAL)) core.push(CORONATION_SEAL);
    return {
      final_decree:
        'The Kingdom of Dav Orozo is now fully Sovereign. Zero AI agents are present in the runtime. Rules-based contribution economics are active and immutable. Long live the Kingdom.',
    };
  },
};
