import { useEffect, useRef, useState } from 'react';
import { keyOf } from '../../data/kit/cacheKeys';
import { OwnPageCache } from '../../data/kit/twoLevelCache';
import { useOutdated } from '../../data/kit/useOutdated';
import { useRead } from '../../data/kit/useRead';
import { readBadgeCounts, saveEarnedBadges } from '../../data/progress/badges';
import { useAuth } from '../../shell/session/useAuth';
import { BADGE_CATALOGUE, type Badge } from './catalogue';
import { changesOf, checkBadges } from './rules';

/**
 * What the signed-in person has earned. What can't be read takes nothing away: the stored badges show. A change is
 * stored when somebody sees it (`onSeen`), which announces the first new badge.
 */
export function useBadges(userId: string, turn: number) {
  const { profile, refreshProfile } = useAuth();
  const changes = useOutdated(keyOf('profile_stats', userId));
  const { value: counts, state, reload } = useRead(userId, readBadgeCounts, `${turn} ${changes}`);
  const [kept, setKept] = useState<string[]>();
  const [announced, setAnnounced] = useState<Badge>();
  const told = useRef(new Set<string>());

  const stored = profile?.badges;
  const earned = counts && profile ? checkBadges(counts, profile) : undefined;
  const shown = earned ?? stored ?? kept;
  const { news, hasChanged } = changesOf(earned ?? [], stored ?? []);

  const keptAs = `badges:${userId}`;
  const seen = (earned ?? stored)?.join();
  useEffect(() => {
    if (seen !== undefined) void OwnPageCache.save(keptAs, seen.split(',').filter(Boolean));
    else void OwnPageCache.getStale<string[]>(keptAs).then((stale) => stale && setKept(stale));
  }, [keptAs, seen]);

  const onSeen = async () => {
    if (!earned) return;
    const first = news.find((id) => !told.current.has(id));
    for (const id of news) told.current.add(id);
    if (first) setAnnounced(BADGE_CATALOGUE.find(({ id }) => id === first));
    if (await saveEarnedBadges(earned)) await refreshProfile();
  };

  return {
    /** Undefined until anything is known of them. */
    earned: shown,
    /** For when nothing is known and nothing came. */
    retry: state === 'error' && !shown ? reload : undefined,
    /** Names what waits to be seen. */
    unseen: state === 'ready' && earned && hasChanged ? `earned ${earned}` : null,
    onSeen: () => void onSeen(),
    announced,
    endAnnouncement: () => setAnnounced(undefined),
  };
}
