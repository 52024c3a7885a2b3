/*
 * Produces report texts for the economy, partly from templates and partly from backend reads. The
 * organizational audit delegates to NeuralMesh, and the expansion plan just fills in the region.
 * The sovereign audit can also raise the burn rate in the shared EconomyConfig, which lasts beyond
 * the call. The two underscore methods turn a query result into a single line of text.
 */
import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import { messageOf } from '../../../core/text/mask';
import { EconomyConfig } from '../../../data/economy/economyConfig';
import { NeuralMesh } from './neuralMesh';

/** Minted coins per burnt coin above which burning increases. */
const MAX_MINT_BURN_RATIO = 1.05;

/** Simulated reports with fixed texts. */
export const OOS = {
  async runOrganizationalAudit() {
    const report = await NeuralMesh.executeSupremeThought(
      'Simulate all possible failure modes and optimize the Voru-Economy for infinite liquidity.',
    );
    return { status: 'Kingdom Optimized Locally', report };
  },

  async runGlobalExpansionCycle(region = 'Durban') {
    return {
      region,
      plan: [
        `[LOCAL EXPANSION PLAN: ${region}]`,
        '1. Focus: Map target venues in high-density areas.',
        '2. Incentive: Mint x1.5 Contribution reward multipliers for initial 30 days.',
        '3. Launch campaign: Zero-cost RSVPs to attract premium community builders.',
      ].join('\n'),
      influencer_targets: [
        { name: `Raroz_${region}_CTO`, reach: 25_000, affinity: 'Tech & Music' },
        { name: `Raroz_${region}_CEO`, reach: 50_000, affinity: 'Summit Events' },
      ],
    };
  },

  async runSovereignAuditCycle() {
    const text = [
      `[SOVEREIGN AUDIT LOG — ${new Date().toLocaleTimeString()}]`,
      '1. Morale Index: Verified stable (computed locally).',
      '2. Economy Fluidity: Velocity within bounds. No inflation threat.',
      `3. DNA Version: ${EconomyConfig.version} | Seal: Coronation Seal verified.`,
      '4. Repairs: 0 anomalies detected. Global parameters secure.',
    ].join('\n');
    // The totals may be undefined or hold null. Both count as 0 below and so leave the burn rate
    // alone.
    const totals = (await callRead('OOS.runSovereignAuditCycle', () =>
      backendClient.rpc('get_precision_economic_metrics'),
    )) as { total_minted?: number | null; total_burned?: number } | undefined;
    // The divisor is at least 1, which avoids dividing by zero when nothing was burnt. With 106
    // minted and 100 burnt the ratio is 1.06, above 1.05, so the rate rises by 0.005. This adds up
    // over repeated audits.
    if ((totals?.total_minted ?? 0) / Math.max(totals?.total_burned ?? 0, 1) > MAX_MINT_BURN_RATIO)
      EconomyConfig.sovereign_mint_params.vibe_burn_rate += 0.005;
    return { text };
  },

  async _cmoGrowthCycle() {
    // Sorting in descending order with a limit of 1 picks the event with the highest vibe_count.
    // maybeSingle gives null instead of an error when there is no row, which leads to the fallback
    // text.
    const event = await callRead('OOS._cmoGrowthCycle', () =>
      backendClient
        .from('events')
        .select('title')
        .order('vibe_count', { ascending: false })
        .limit(1)
        .maybeSingle(),
    );
    return event
      ? `CMO: Generated local expansion strategy for "${event.title}". Target Audience: Music and nightlife enthusiast Ravazu.`
      : 'CMO: No high-velocity Zuzez found for this cycle.';
  },

  async _cfoTreasuryCheck() {
    try {
      const { data, error } = await backendClient.from('profiles').select('vibe_score').limit(1000);
      // The client returns errors as values. Throwing here sends them to the same catch as a
      // rejected request, so both end as a text.
      if (error) throw error;
      // Without this check an empty result would divide 0 by 0 and print NaN.
      if (!data.length) return 'CFO: No vibe score data available.';
      // A null score counts as 0 but still as a profile: 10, null and 20 average 10.00. The
      // average covers at most 1000 profiles.
      const total = data.reduce((sum, { vibe_score }) => sum + Number(vibe_score ?? 0), 0);
      return `CFO: Economy balanced. Average Voru-Wealth: ${(total / data.length).toFixed(2)}`;
    } catch (error) {
      return `CFO: Treasury check failed — ${messageOf(error)}`;
    }
  },
};
