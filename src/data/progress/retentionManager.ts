import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { pendingPrivacyChange } from '../../core/store/pendingPrivacyChange';
import { localDay } from '../../core/time/time';
import { queryKey } from '../kit/cacheKeys';
import { invalidate } from '../kit/invalidate';
import { cachedRead } from '../kit/queryCache';

export interface GlobalStats {
  users: number;
  events: number;
  vibes: number;
}

export interface DailyVisit {
  current_streak: number;
  /** True for the first visit of the day. */
  counted: boolean;
  badges: string[];
}

/** Today's visit request. Shared, because several callers need it at startup. */
let currentVisit: { key: string; visit: Promise<DailyVisit | null> } | undefined;

const visitKeyOf = (userId: string) => `${userId}:${localDay()}`;

async function recordVisit(userId: string) {
  const p_is_online = !(await pendingPrivacyChange.isDisappearing(userId));
  const visit = await callRead('RetentionManager.logSession', () =>
    backendClient.rpc('log_visit', { p_is_online }),
  );
  invalidate('progress', { userId });
  return (visit as unknown as DailyVisit | undefined) ?? null;
}

export const RetentionManager = {
  /** Returns whether this device has counted today's visit, or is doing so. */
  hasVisited: (userId: string) => currentVisit?.key === visitKeyOf(userId),

  /**
   * Counts today's visit once for the streak, and shows the user as online; null if the request fails.
   */
  async logSession(userId: string | null | undefined): Promise<DailyVisit | null> {
    if (!userId) return null;
    const key = visitKeyOf(userId);
    if (currentVisit?.key !== key) currentVisit = { key, visit: recordVisit(userId) };
    const visit = await currentVisit.visit;
    // Another caller may have started a new attempt.
    if (!visit && currentVisit?.key === key) currentVisit = undefined;
    return visit;
  },

  async getGlobalStats(): Promise<GlobalStats> {
    const stats = await cachedRead(queryKey('global_stats'), () =>
      callRead('RetentionManager.getGlobalStats', () => backendClient.rpc('global_stats')),
    );
    return (stats as unknown as GlobalStats | undefined) ?? { users: 0, events: 0, vibes: 0 };
  },
};
