import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { invalidate } from '../kit/invalidate';

export const BADGES = {
  vibe_starter: { id: 'vibe_starter', name: 'Voru Starter', icon: '🔥', description: 'First 5 vibes given' },
  yolv_master: { id: 'yolv_master', name: 'Yolv Master', icon: '👑', description: 'Hosted 10+ events' },
  loyal_raroz: { id: 'loyal_raroz', name: 'Loyal Raroz', icon: '💎', description: '7-day login streak' },
  social_elite: { id: 'social_elite', name: 'Social Elite', icon: '✨', description: 'SIS score of 100' },
};

export const RewardEngine = {
  /** Returns newly earned badges. */
  async checkMilestones(userId: string): Promise<string[]> {
    const added = await callRead('RewardEngine.checkMilestones', () =>
      backendClient.rpc('check_milestones', { p_user_id: userId }),
    );
    if (added?.length) invalidate('progress', { userId });
    return added ?? [];
  },
};
