import { useEffect, useState } from 'react';
import { AnalyticsManager, type ProfileStats } from '../../data/business/analyticsManager';
import { keyOf } from '../../data/kit/cacheKeys';
import { OwnPageCache } from '../../data/kit/twoLevelCache';
import { useOutdated } from '../../data/kit/useOutdated';
import { useRead } from '../../data/kit/useRead';
import { MembershipManager } from '../../data/sport/membershipManager';
import { hasDoor } from '../../shell/doors';

/**
 * How much the signed-in person posted, and who follows whom. It follows what is done in the app; what cannot be read
 * stands as this device last saw it.
 */
export function useCounts(userId: string) {
  const keptAs = `counts:${userId}`;
  const changes = useOutdated(keyOf('profile_stats', userId));
  const { value, state } = useRead(userId, () => AnalyticsManager.findProfileStats(userId), String(changes));
  const [kept, setKept] = useState<ProfileStats>();
  useEffect(() => {
    if (value) void OwnPageCache.save(keptAs, value);
    else void OwnPageCache.getStale<ProfileStats>(keptAs).then((stale) => stale && setKept(stale));
  }, [keptAs, value]);
  return { counts: value ?? kept, isReading: state === 'loading' };
}

/** How many clubs wait for the person's answer. */
export function useClubInvitations(userId: string, turn: number): number {
  const changes = useOutdated(keyOf('club_invitations', userId));
  const { value } = useRead(
    userId,
    async () => (hasDoor('clubs') ? MembershipManager.getPendingInvitations(userId) : []),
    `${turn} ${changes}`,
  );
  return value?.length ?? 0;
}
