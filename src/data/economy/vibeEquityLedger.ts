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

  /** Claims equity for the newest unpaid action of this kind. The server decides the amount. */
  async mintEquity(userId: string, action: string): Promise<MintResult> {
    const mint = (await callRead('VibeEquityLedger.mintEquity', () =>
      backendClient.rpc('mint_equity', { p_action: action }),
    )) as unknown as MintResult | undefined;
    if (mint?.minted) invalidate('profile', { userId });
    return mint ?? { minted: 0, total: 0 };
  },

  /** Deducts `amount` from the Voru Score and returns the remaining score. */
  async burnEquity(userId: string, amount: number): Promise<number> {
    const { data, error } = await backendClient.rpc('burn_equity', { p_amount: amount });
    if (error) {
      log.error('VibeEquityLedger.burnEquity', error);
      throw new Error(error.message);
    }
    invalidate('profile', { userId });
    return data;
  },

  /**
   * Returns the newest transactions; undefined if the request fails. Booking payments are in rand and listed
   * with the bookings.
   */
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

  /** Reduces the reward for hosting until the app restarts if economic velocity is too high. */
  async runEconomicAudit(): Promise<void> {
    const health = await VibeEconomyEngine.getGlobalEconomicHealth();
    if ((health?.velocity ?? 0) <= EconomyConfig.neural_weights.behavioral_economic_balance) return;
    console.warn('[Governor] Economic Velocity too high. Hardening minting weights.');
    MULTIPLIERS.EVENT_HOSTING *= 0.95;
  },
};
