import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import { queryKey } from '../kit/cacheKeys';
import { hasRow } from '../kit/hasRow';
import { invalidate } from '../kit/invalidate';
import { ReelsObservers } from '../kit/observers';
import { cachedRead } from '../kit/queryCache';

/** Invalidates the cache and updates open conversations, profiles and lists. */
function changed(userId: string, isBlocked: boolean) {
  invalidate('block');
  ReelsObservers.notify('user_block_changed', { userId, isBlocked });
}

export const BlockManager = {
  async block(blockerId: string, blockedId: string): Promise<boolean> {
    const pair = { blocker_id: blockerId, blocked_id: blockedId };
    const upsertOptions = { onConflict: 'blocker_id,blocked_id', ignoreDuplicates: true };
    const isStored = await callWrite('BlockManager.block', () =>
      backendClient.from('user_blocks').upsert(pair, upsertOptions),
    );
    if (isStored) {
      changed(blockedId, true);
      // The database removes the follows between both users.
      ReelsObservers.notify('user_follow_changed', { userId: blockedId, isFollowing: false });
    }
    return isStored;
  },

  async unblock(blockerId: string, blockedId: string): Promise<boolean> {
    const pair = { blocker_id: blockerId, blocked_id: blockedId };
    const removed = await callWrite('BlockManager.unblock', () =>
      backendClient.from('user_blocks').delete().match(pair),
    );
    if (removed) changed(blockedId, false);
    return removed;
  },

  isBlocked: (blockerId: string, blockedId: string) =>
    hasRow('BlockManager.isBlocked', 'user_blocks', { blocker_id: blockerId, blocked_id: blockedId }),

  /** Returns the people blocked by the viewer, latest first. */
  getBlockedPeople: () =>
    callRead('BlockManager.getBlockedPeople', () => backendClient.rpc('blocked_people')),

  getBlockedIds: async (blockerId: string | null | undefined): Promise<string[]> =>
    (await BlockManager.readBlockedIds(blockerId)) ?? [],

  /**
   * Returns the IDs of blocked people; undefined if the request fails. People who blocked the user aren't
   * readable.
   */
  async readBlockedIds(blockerId: string | null | undefined): Promise<string[] | undefined> {
    if (!blockerId) return [];
    return cachedRead(queryKey('blocks', blockerId), async () => {
      const rows = await callRead('BlockManager.getBlockedIds', () =>
        backendClient.from('user_blocks').select('blocked_id').eq('blocker_id', blockerId),
      );
      return rows?.map(({ blocked_id }) => blocked_id);
    });
  },
};
