import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import { queryKey } from '../kit/cacheKeys';
import { invalidate } from '../kit/invalidate';
import { cachedRead } from '../kit/queryCache';

export const MuteManager = {
  async mute(userId: string, mutedId: string): Promise<boolean> {
    const isStored = await callWrite('MuteManager.mute', () =>
      backendClient
        .from('muted_users')
        .upsert(
          { user_id: userId, muted_id: mutedId },
          { onConflict: 'user_id,muted_id', ignoreDuplicates: true },
        ),
    );
    if (isStored) invalidate('mute', { userId });
    return isStored;
  },

  async unmute(userId: string, mutedId: string): Promise<boolean> {
    const removed = await callWrite('MuteManager.unmute', () =>
      backendClient.from('muted_users').delete().match({ user_id: userId, muted_id: mutedId }),
    );
    if (removed) invalidate('mute', { userId });
    return removed;
  },

  async getMutedIds(userId: string | null | undefined): Promise<string[]> {
    if (!userId) return [];
    const ids = await cachedRead(queryKey('mutes', userId), async () => {
      const rows = await callRead('MuteManager.getMutedIds', () =>
        backendClient.from('muted_users').select('muted_id').eq('user_id', userId),
      );
      return rows?.map(({ muted_id }) => muted_id);
    });
    return ids ?? [];
  },
};
