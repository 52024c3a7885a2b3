import { backendClient } from '../../../core/backend/backendClient';
import { callRead, callStore, callWrite } from '../../../core/backend/requests';
import { SecurityService } from '../../../core/backend/security';
import { VibeEquityLedger } from '../../economy/vibeEquityLedger';
import { queryKey } from '../../kit/cacheKeys';
import { invalidate } from '../../kit/invalidate';
import { QueryCache } from '../../kit/queryCache';
import { NotificationService } from '../../notifications/notificationService';
import { ScoreEngine } from '../../ranking/scoreEngine';
import { readEventSummary } from '../eventSummary';

const VIBE_CACHE_TTL_MS = 30_000;
const MAX_IDS = 100;
const vibeTapKey = (eventId: string, userId: string) => `vibe_${eventId}_${userId}`;
const vibeCacheKey = (eventId: string, userId: string) => queryKey('user_vibes', userId, eventId);

function updateVibeCache(eventId: string, userId: string, isVibed: boolean) {
  QueryCache.set(vibeCacheKey(eventId, userId), isVibed, VIBE_CACHE_TTL_MS);
  invalidate('vibe', { eventId });
  invalidate('vibed', { userId });
}

async function storeVibe(eventId: string, userId: string, authorId?: string | null) {
  if ((authorId ?? (await readEventSummary(eventId))?.author_id) === userId) return 'self';
  const { isStored, reason, error } = await callStore('VibeManager.sendVibe', () =>
    backendClient
      .from('event_vibes')
      .upsert(
        { event_id: eventId, user_id: userId },
        { onConflict: 'event_id,user_id', ignoreDuplicates: true },
      ),
  );
  if (reason) throw error;
  if (!isStored) return null;
  updateVibeCache(eventId, userId, true);
  void VibeEquityLedger.mintEquity(userId, 'SOCIAL_RESONANCE');
  void ScoreEngine.computeVibeScore(userId);
  void NotificationService.notifyVibe(eventId);
  return true;
}

async function deleteVibe(eventId: string, userId: string) {
  const removed = await callWrite('VibeManager.removeVibe', () =>
    backendClient.from('event_vibes').delete().match({ event_id: eventId, user_id: userId }),
  );
  if (!removed) return null;
  updateVibeCache(eventId, userId, false);
  void ScoreEngine.computeVibeScore(userId);
  return true;
}

export const VibeManager = {
  /** Stores the user's vibe. Returns "self" for the user's own event, null if nothing was stored. */
  sendVibe: (eventId: string, userId: string, authorId: string | null = null) =>
    SecurityService.once<true | 'self' | null>(vibeTapKey(eventId, userId), true, 1000, () =>
      storeVibe(eventId, userId, authorId),
    ),

  removeVibe: (eventId: string, userId: string) =>
    SecurityService.once<true | null>(vibeTapKey(eventId, userId), false, 0, () =>
      deleteVibe(eventId, userId),
    ),

  /** Returns which of the events the user has vibed. */
  async getUserVibes(eventIds: string[], userId: string | null | undefined): Promise<Set<string>> {
    if (!userId) return new Set();
    const vibedById = new Map(eventIds.map((id) => [id, QueryCache.get<boolean>(vibeCacheKey(id, userId))]));
    const unknown = [...vibedById.keys()].filter((id) => vibedById.get(id) === null);
    for (let start = 0; start < unknown.length; start += MAX_IDS) {
      const ids = unknown.slice(start, start + MAX_IDS);
      const rows = await callRead('VibeManager.getUserVibes', () =>
        backendClient.from('event_vibes').select('event_id').eq('user_id', userId).in('event_id', ids),
      );
      if (!rows) continue;
      const vibed = new Set(rows.map((row) => row.event_id));
      for (const id of ids) {
        // Prefer the cached value: the user may have tapped while the request was running.
        const isVibed = QueryCache.get<boolean>(vibeCacheKey(id, userId)) ?? vibed.has(id);
        vibedById.set(id, isVibed);
        QueryCache.set(vibeCacheKey(id, userId), isVibed, VIBE_CACHE_TTL_MS);
      }
    }
    return new Set([...vibedById].filter(([, isVibed]) => isVibed).map(([id]) => id));
  },
};
