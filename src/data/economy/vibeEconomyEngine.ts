import { backendClient } from '../../core/backend/backendClient';
import { recentOwnProfileRow } from '../../core/backend/ownProfileRow';
import { callRead } from '../../core/backend/requests';
import { IntelligenceMonitor } from './intelligenceMonitor';

export const ROYAL_THRESHOLD = 1000;
const DEFAULT_RATE = 0.05;

export interface SovereignStatus {
  isRoyal: boolean;
  tier: 'Sovereign' | 'Raroz';
  /** Voru Score. */
  equity: number;
  /** Social integrity score, which expresses trust. */
  sis: number;
}

export interface Contribution {
  netValue: number;
  taxedAmount: number;
  isExempt: boolean;
}

/** Returns the share of a value that the user contributes, based on status, equity and trust. */
export function contributionRate({ isRoyal, equity, sis }: SovereignStatus, baseRate = DEFAULT_RATE): number {
  const minRate = equity > 10_000 ? 0.15 : equity > ROYAL_THRESHOLD ? 0.08 : 0;
  return Math.max(baseRate, minRate) * (1 - (sis / 100) * 0.5) * (isRoyal ? 0.5 : 1);
}

async function readBaseRate() {
  try {
    const { data, error } = await backendClient
      .from('global_economy_params')
      .select('vibe_tax_rate')
      .maybeSingle();
    if (error) throw error;
    return data?.vibe_tax_rate || DEFAULT_RATE;
  } catch (error) {
    void IntelligenceMonitor.logFailure('VibeEconomyEngine.getGlobalEconomyParams', error);
    return DEFAULT_RATE;
  }
}

export const VibeEconomyEngine = {
  async getSovereignStatus(userId: string): Promise<SovereignStatus> {
    const read = () =>
      callRead('VibeEconomyEngine.getSovereignStatus', () =>
        backendClient
          .from('profiles')
          .select('vibe_score, social_integrity_score')
          .eq('id', userId)
          .maybeSingle(),
      );
    const row = await (recentOwnProfileRow(userId) ?? read());
    if (!row) return { isRoyal: false, tier: 'Raroz', equity: 0, sis: 0 };
    const isRoyal = row.vibe_score >= ROYAL_THRESHOLD;
    return {
      isRoyal,
      tier: isRoyal ? 'Sovereign' : 'Raroz',
      equity: row.vibe_score,
      sis: row.social_integrity_score || 50,
    };
  },

  async calculateProtocolContribution(netValue: number, userId: string): Promise<Contribution> {
    const [status, baseRate] = await Promise.all([
      VibeEconomyEngine.getSovereignStatus(userId),
      readBaseRate(),
    ]);
    const tax = netValue * contributionRate(status, baseRate);
    if (tax < 0) {
      void IntelligenceMonitor.logFailure(
        'VibeEconomyEngine.calculateProtocolContribution',
        new Error('Negative tax calculated'),
      );
      return { netValue, taxedAmount: 0, isExempt: true };
    }
    await callRead('VibeEconomyEngine.distributeToWarChest', () =>
      backendClient.rpc('distribute_to_war_chest', { amount: tax * 0.1 }),
    );
    return { netValue: netValue - tax, taxedAmount: Number(tax.toFixed(6)), isExempt: false };
  },

  async getGlobalEconomicHealth(): Promise<{ velocity: number } | null> {
    const health = await callRead('VibeEconomyEngine.getGlobalEconomicHealth', () =>
      backendClient.rpc('get_economic_velocity'),
    );
    return (health as unknown as { velocity: number } | undefined) ?? null;
  },
};
