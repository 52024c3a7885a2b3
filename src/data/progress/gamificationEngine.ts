import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { invalidate } from '../kit/invalidate';

export const GamificationEngine = {
  /** Claims the coins for the newest action of this kind. Returns the new balance; 0 if nothing was paid. */
  async awardCoins(userId: string | null | undefined, action: string): Promise<number> {
    if (!userId) return 0;
    const balance = await callRead('GamificationEngine.awardCoins', () =>
      backendClient.rpc('award_coins', { p_action: action }),
    );
    if (balance) invalidate('progress', { userId });
    return balance ?? 0;
  },

  getReputationStatus: (coins: number) =>
    coins >= 500 ? 'Neighborhood Legend' : coins >= 100 ? 'Local Regular' : 'Novice Raroz',
};
