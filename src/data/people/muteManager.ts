import { backendClient } from '../../core/backend/backendClient';
import { callRead, writeTwice } from '../../core/backend/requests';
import { keyOf } from '../kit/cacheKeys';
import { outdated } from '../kit/outdated';
import { cachedRead } from '../kit/queryCache';

export const MuteManager = {
  async mute(userId: string, mutedId: string): Promise<boolean> {
    const stored = await writeTwice('MuteManager.mute', () =>
      backendClient
        .from('muted_users')
        .upsert(
          { user_id: userId, muted_id: mutedId },
          { onConflict: 'user_id,muted_id', ignoreDuplicates: true },
        ),
    );
    if (stored) outdated('mute', { userId });
    return stored;
  },

  async unmute(userId: string, mutedId: string): Promise<boolean> {
    const removed = await writeTwice('MuteManager.unmute', () =>
      backendClient.from('muted_users').delete().match({ user_id: userId, muted_id: mutedId }),
    );
    if (removed) outdated('mute', { userId });
    return removed;
  },

  async getMutedIds(userId: string | null | undefined): Promise<string[]> {
    if (!userId) return [];
    const ids = await cachedRead(keyOf('mutes', userId), async () => {
      const rows = await callRead('MuteManager.getMutedIds', () =>
        backendClient.from('muted_users').select('muted_id').eq('user_id', userId),
      );
      return rows?.map(({ muted_id }) => muted_id);
    });
    return ids ?? [];
  },
};
