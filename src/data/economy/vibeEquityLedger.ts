import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { log } from '../../core/log';
import { invalidate } from '../kit/invalidate';
import { EconomyConfig, MULTIPLIERS } from './economyConfig';
import { VibeEconomyEngine } from './vibeEconomyEngine';

export interface MintResult {
  minted: number;
  total: number;
  phase?: number;
}

export const VibeEquityLedger = {
  MULTIPLIERS,

  /** Pays the newest deed of this kind that was not paid yet; the server knows what it is worth. */
  async mintEquity(userId: string, action: string): Promise<MintResult> {
    const mint = (await callRead('VibeEquityLedger.mintEquity', () =>
      backendClient.rpc('mint_equity', { p_action: action }),
    )) as unknown as MintResult | undefined;
    if (mint?.minted) invalidate('profile', { userId });
    return mint ?? { minted: 0, total: 0 };
  },

  /** Answers the Voru Score that is left. */
  async burnEquity(userId: string, amount: number): Promise<number> {
    const { data, error } = await backendClient.rpc('burn_equity', { p_amount: amount });
    if (error) {
      log.error('VibeEquityLedger.burnEquity', error);
      throw new Error(error.message);
    }
    invalidate('profile', { userId });
    return data;
  },

  /** The newest movements; undefined when they could not be read. What clients confirmed is rand, and stands with the bookings. */
  getMovements: (userId: string) =>
    callRead('VibeEquityLedger.getMovements', () =>
      backendClient
        .from('wallet_transactions')
        .select('id, amount, direction, reason, created_at')
        .eq('user_id', userId)
        .neq('reason', 'booking_complete')
        .order('created_at', { ascending: false })
        .limit(50),
    ),

  /** Lets hosting weigh less for the rest of the app run while the economy runs hot. */
  async runEconomicAudit(): Promise<void> {
    const health = await VibeEconomyEngine.getGlobalEconomicHealth();
    if ((health?.velocity ?? 0) <= EconomyConfig.neural_weights.behavioral_economic_balance) return;
    console.warn('[Governor] Economic Velocity too high. Hardening minting weights.');
    MULTIPLIERS.EVENT_HOSTING *= 0.95;
  },
};
