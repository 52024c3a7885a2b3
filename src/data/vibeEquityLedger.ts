import { backendClient } from '../core/backendClient';
import { callStore } from '../core/calls';

export const VibeEquityLedger = {
  /** Pays the newest deed of this kind that was not paid yet; the server knows what it is worth. */
  async mintEquity(_userId: string, action: string) {
    const answer = await callStore('VibeEquityLedger.mintEquity', () =>
      backendClient.rpc('mint_equity', { p_action: action }),
    );
    return (answer as { minted: number; total: number; phase?: number } | null) ?? { minted: 0, total: 0 };
  },
};
