import { useEffect, useRef, useState } from 'react';
import { queryKey } from '../../data/kit/cacheKeys';
import { OwnPageCache } from '../../data/kit/twoLevelCache';
import { useCacheRevision } from '../../data/kit/useCacheRevision';
import { useRead } from '../../data/kit/useRead';
import { readBadgeCounts, saveEarnedBadges } from '../../data/progress/badges';
import { useAuth } from '../../shell/session/useAuth';
import { BADGE_CATALOGUE, type BadgeInfo } from './badgeCatalogue';
import { badgeChangesOf, checkBadges } from './badgeRules';

/**
 * The user's earned badges; falls back to stored ones if the request fails. `onSeen` stores changes and
 * announces the first new badge.
 */
export function useBadges(userId: string, refreshKey: number) {
  const { profile, refreshProfile } = useAuth();
  const changes = useCacheRevision(queryKey('profile_stats', userId));
  const { value: counts, state, reload } = useRead(userId, readBadgeCounts, `${refreshKey} ${changes}`);
  const [cachedBadges, setCachedBadges] = useState<string[]>();
  const [announced, setAnnounced] = useState<BadgeInfo>();
  const announcedIds = useRef(new Set<string>());

  const storedBadges = profile?.badges;
  const earned = counts && profile ? checkBadges(counts, profile) : undefined;
  const displayedBadges = earned ?? storedBadges ?? cachedBadges;
  const { newBadges, hasChanged } = badgeChangesOf(earned ?? [], storedBadges ?? []);

  const cacheKey = `badges:${userId}`;
  const badgesToCache = (earned ?? storedBadges)?.join();
  useEffect(() => {
    if (badgesToCache !== undefined)
      void OwnPageCache.save(cacheKey, badgesToCache.split(',').filter(Boolean));
    else void OwnPageCache.getStale<string[]>(cacheKey).then((stale) => stale && setCachedBadges(stale));
  }, [cacheKey, badgesToCache]);

  const onSeen = async () => {
    if (!earned) return;
    const first = newBadges.find((id) => !announcedIds.current.has(id));
    for (const id of newBadges) announcedIds.current.add(id);
    if (first) setAnnounced(BADGE_CATALOGUE.find(({ id }) => id === first));
    if (await saveEarnedBadges(earned)) await refreshProfile();
  };

  return {
    /** Undefined until badges are loaded or found in the cache. */
    earned: displayedBadges,
    /** Set if the request failed and no badges are stored. */
    retry: state === 'error' && !displayedBadges ? reload : undefined,
    /** Key of unseen changes; null without any. */
    unseen: state === 'ready' && earned && hasChanged ? `earned ${earned}` : null,
    onSeen: () => void onSeen(),
    announced,
    endAnnouncement: () => setAnnounced(undefined),
  };
}
