import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import { SecurityService } from '../../core/backend/security';
import { queryKey } from '../kit/cacheKeys';
import { invalidate } from '../kit/invalidate';
import { cachedRead } from '../kit/queryCache';

async function store(eventId: string, userId: string, isOn: boolean) {
  const pair = { event_id: eventId, user_id: userId };
  const saved = () => backendClient.from('saved_events');
  const isStored = await callWrite('BookmarkManager.toggle', () =>
    isOn ? saved().upsert(pair, { onConflict: 'user_id,event_id' }) : saved().delete().match(pair),
  );
  if (isStored) invalidate('saved', { userId });
  return isStored;
}

export const BookmarkManager = {
  /** Saves or unsaves the event. Returns the new state, or the previous one if the request fails. */
  async toggle(eventId: string, userId: string, isSaved: boolean): Promise<boolean> {
    const isStored = await SecurityService.once(`save_${eventId}_${userId}`, !isSaved, 0, () =>
      store(eventId, userId, !isSaved),
    );
    return isStored ? !isSaved : isSaved;
  },

  async getUserSaved(userId: string | null | undefined): Promise<Set<string>> {
    if (!userId) return new Set();
    const ids = await cachedRead(queryKey('saved', userId), async () => {
      const rows = await callRead('BookmarkManager.getUserSaved', () =>
        backendClient
          .from('saved_events')
          .select('event_id')
          .eq('user_id', userId)
          .order('created_at', { ascending: false }),
      );
      return rows && new Set(rows.map(({ event_id }) => event_id));
    });
    return ids ?? new Set();
  },
};
