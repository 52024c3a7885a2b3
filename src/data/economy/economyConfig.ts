/** Shared economy settings. Changes are kept in memory only. */
export const EconomyConfig = {
  version: '2.0.0',
  neural_weights: {
    summit_aesthetic: 1,
    security_zero_trust: 1,
    sa_cultural_relevance: 0.95,
    computational_rigor: 1,
    game_theory_stability: 0.98,
    /** Economic velocity above which rewards for hosting shrink. */
    behavioral_economic_balance: 1,
  },
  sovereign_mint_params: {
    global_supply_cap: 21_000_000,
    halving_interval_equity: 2_100_000,
    current_mint_phase: 1,
    vibe_burn_rate: 0.05,
  },
  topology: {
    core: ['QueryCache', 'FeedManager', 'RealtimeManager'],
    economy: ['VibeEquityLedger', 'VibeEconomyEngine'],
    intelligence: ['ScoreEngine', 'BehavioralEngine'],
  },
};

/** Equity weight of each action. */
export const MULTIPLIERS: Record<string, number> = {
  EVENT_HOSTING: 25,
  PHYSICAL_CHECKIN: 10,
  SOCIAL_RESONANCE: 5,
  COMMUNITY_GOVERNANCE: 15,
};
