import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { localDay } from '../../core/time/time';
import { keyOf } from '../kit/cacheKeys';
import { outdated } from '../kit/outdated';
import { cachedRead } from '../kit/queryCache';

export interface GlobalStats {
  users: number;
  events: number;
  vibes: number;
}

export interface Visit {
  current_streak: number;
  /** The first visit of the day. */
  counted: boolean;
  badges: string[];
}

/** Several ask for it as the app opens. */
let last: { key: string; visit: Promise<Visit | null> } | undefined;

async function countVisit(userId: string) {
  const visit = await callRead('RetentionManager.logSession', () => backendClient.rpc('log_visit'));
  outdated('progress', { userId });
  return (visit as unknown as Visit | undefined) ?? null;
}

export const RetentionManager = {
  /** Counts today's visit once for the streak; null when it could not be counted. */
  async logSession(userId: string | null | undefined): Promise<Visit | null> {
    if (!userId) return null;
    const key = `${userId}:${localDay()}`;
    if (last?.key !== key) last = { key, visit: countVisit(userId) };
    const visit = await last.visit;
    // Somebody else who waited for it may have been here first.
    if (!visit && last?.key === key) last = undefined;
    return visit;
  },

  async getGlobalStats(): Promise<GlobalStats> {
    const stats = await cachedRead(keyOf('global_stats'), () =>
      callRead('RetentionManager.getGlobalStats', () => backendClient.rpc('global_stats')),
    );
    return (stats as unknown as GlobalStats | undefined) ?? { users: 0, events: 0, vibes: 0 };
  },
};
