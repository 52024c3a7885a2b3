import { backendClient } from '../../../core/backend/backendClient';
import { callRead, callWrite } from '../../../core/backend/requests';
import { SecurityService } from '../../../core/backend/security';
import { VibeEquityLedger } from '../../economy/vibeEquityLedger';
import { keyOf } from '../../kit/cacheKeys';
import { outdated } from '../../kit/outdated';
import { QueryCache } from '../../kit/queryCache';
import { NotificationService } from '../../notifications/notificationService';
import { ScoreEngine } from '../../ranking/scoreEngine';
import { eventHead } from '../eventHead';

const HEART_MS = 30_000;
const MAX_IDS = 100;
const tapKey = (eventId: string, userId: string) => `vibe_${eventId}_${userId}`;
const heartKey = (eventId: string, userId: string) => keyOf('user_vibes', userId, eventId);

function renew(eventId: string, userId: string, isVibed: boolean) {
  QueryCache.set(heartKey(eventId, userId), isVibed, HEART_MS);
  outdated('vibe', { eventId });
  outdated('vibed', { userId });
}

async function storeVibe(eventId: string, userId: string, authorId?: string | null) {
  if ((authorId ?? (await eventHead(eventId))?.author_id) === userId) return 'self';
  const stored = await callWrite(
    'VibeManager.sendVibe',
    [
      () =>
        backendClient
          .from('event_vibes')
          .upsert(
            { event_id: eventId, user_id: userId },
            { onConflict: 'event_id,user_id', ignoreDuplicates: true },
          ),
    ],
    { raisesNo: true },
  );
  if (!stored) return null;
  renew(eventId, userId, true);
  void VibeEquityLedger.mintEquity(userId, 'SOCIAL_RESONANCE');
  void ScoreEngine.computeVibeScore(userId);
  void NotificationService.notifyVibe(eventId);
  return true;
}

async function takeVibeBack(eventId: string, userId: string) {
  const removed = await callWrite('VibeManager.removeVibe', [
    () => backendClient.from('event_vibes').delete().match({ event_id: eventId, user_id: userId }),
  ]);
  if (!removed) return null;
  renew(eventId, userId, false);
  void ScoreEngine.computeVibeScore(userId);
  return true;
}

export const VibeManager = {
  /** "self" when it is the person's own event, null when nothing was stored. */
  sendVibe: (eventId: string, userId: string, authorId: string | null = null) =>
    SecurityService.once<true | 'self' | null>(tapKey(eventId, userId), true, 1000, () =>
      storeVibe(eventId, userId, authorId),
    ),

  removeVibe: (eventId: string, userId: string) =>
    SecurityService.once<true | null>(tapKey(eventId, userId), false, 0, () => takeVibeBack(eventId, userId)),

  /** Which of the events the person has vibed. */
  async getUserVibes(eventIds: string[], userId: string | null | undefined): Promise<Set<string>> {
    if (!userId) return new Set();
    const known = new Map(eventIds.map((id) => [id, QueryCache.get<boolean>(heartKey(id, userId))]));
    const unknown = [...known.keys()].filter((id) => known.get(id) === null);
    for (let start = 0; start < unknown.length; start += MAX_IDS) {
      const ids = unknown.slice(start, start + MAX_IDS);
      const rows = await callRead('VibeManager.getUserVibes', () =>
        backendClient.from('event_vibes').select('event_id').eq('user_id', userId).in('event_id', ids),
      );
      if (!rows) continue;
      const vibed = new Set(rows.map((row) => row.event_id));
      for (const id of ids) {
        // A tap during the read knows better.
        const isVibed = QueryCache.get<boolean>(heartKey(id, userId)) ?? vibed.has(id);
        known.set(id, isVibed);
        QueryCache.set(heartKey(id, userId), isVibed, HEART_MS);
      }
    }
    return new Set([...known].filter(([, isVibed]) => isVibed).map(([id]) => id));
  },
};
