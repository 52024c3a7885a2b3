import { useEffect, useEffectEvent, useState } from 'react';
import { AnalyticsManager, type ProfileStats } from '../../data/business/analyticsManager';
import { TicketManager } from '../../data/events/door/ticketManager';
import { isDoorClosed } from '../../data/events/eventHours';
import { ownRsvps } from '../../data/events/ownRsvps';
import { queryKey } from '../../data/kit/cacheKeys';
import { OwnPageCache } from '../../data/kit/twoLevelCache';
import { useCacheRevision } from '../../data/kit/useCacheRevision';
import { useRead } from '../../data/kit/useRead';
import { MembershipManager } from '../../data/sport/membershipManager';

/**
 * How much the signed-in person posted, and who follows whom. It follows what is done in the app; what cannot be read
 * stands as this device last saw it.
 */
export function useOwnProfileStats(userId: string) {
  const cacheKey = `counts:${userId}`;
  const changes = useCacheRevision(queryKey('profile_stats', userId));
  const { value, state } = useRead(userId, () => AnalyticsManager.findProfileStats(userId), String(changes));
  const [cachedStats, setCachedStats] = useState<ProfileStats>();
  useEffect(() => {
    if (value) void OwnPageCache.save(cacheKey, value);
    else void OwnPageCache.getStale<ProfileStats>(cacheKey).then((stale) => stale && setCachedStats(stale));
  }, [cacheKey, value]);
  return { counts: value ?? cachedStats, isReading: state === 'loading' };
}

/**
 * Returns how many events the signed-in user still has a ticket for; offline, as this device last saw it. Undefined
 * until it is known.
 */
export function useTicketCount(userId: string, refreshKey: number) {
  const cacheKey = `tickets:${userId}`;
  const { value, reload } = useRead(
    userId,
    async () => {
      const tickets = await TicketManager.getGoing(userId);
      // The next tap may come in a queue without signal.
      if (tickets) void TicketManager.keepSoon(userId, tickets);
      return tickets?.filter(({ event }) => !isDoorClosed(event, new Date())).length;
    },
    String(refreshKey),
  );
  const [cached, setCached] = useState<number>();
  useEffect(() => {
    if (value !== undefined) void OwnPageCache.save(cacheKey, value);
    else void OwnPageCache.getStale<number>(cacheKey).then((count) => count !== null && setCached(count));
  }, [cacheKey, value]);
  const onRsvp = useEffectEvent(reload);
  useEffect(() => ownRsvps.watch(userId, { onRow: () => onRsvp() }), [userId]);
  return value ?? cached;
}

/** How many clubs wait for the person's answer. */
export function useClubInvitations(userId: string, refreshKey: number): number {
  const changes = useCacheRevision(queryKey('club_invitations', userId));
  const { value } = useRead(
    userId,
    () => MembershipManager.getPendingInvitations(userId),
    `${refreshKey} ${changes}`,
  );
  return value?.length ?? 0;
}
