/*
 * Hooks that read counts for the user's own page. Stats and tickets share a pattern: an effect
 * saves each fetched value under a key with the user id, and while there is no value it loads the
 * saved one, which stands in until a fetch succeeds. Invitations are not cached.
 */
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

/** The user's profile stats, refetched after relevant actions and cached for offline use. */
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
 * Returns the number of events that the user has a ticket for, from the cache when offline. Undefined while
 * loading.
 */
export function useTicketCount(userId: string, refreshKey: number) {
  const cacheKey = `tickets:${userId}`;
  const { value, reload } = useRead(
    userId,
    async () => {
      const tickets = await TicketManager.getGoing(userId);
      // Cache the tickets now: the user may open them in a queue without a connection.
      if (tickets) void TicketManager.cacheUpcoming(userId, tickets);
      // Doors are judged at the moment of the read, so the count stays as it is when a door closes
      // later, until the next read. Without a ticket list the result is undefined and the cached
      // count is used.
      return tickets?.filter(({ event }) => !isDoorClosed(event, new Date())).length;
    },
    String(refreshKey),
  );
  const [cached, setCached] = useState<number>();
  useEffect(() => {
    // 0 is a valid count. A plain truth test would not save it, and an older number would come
    // back offline.
    if (value !== undefined) void OwnPageCache.save(cacheKey, value);
    else void OwnPageCache.getStale<number>(cacheKey).then((count) => count !== null && setCached(count));
  }, [cacheKey, value]);
  // The effect event calls the latest `reload` without being a dependency, so the watch is renewed
  // only when the user changes.
  const onRsvp = useEffectEvent(reload);
  useEffect(() => ownRsvps.watch(userId, { onRow: () => onRsvp() }), [userId]);
  return value ?? cached;
}

/**
 * Number of club invitations waiting for an answer. It is 0 also while nothing has been read,
 * unlike the ticket count, which is then undefined.
 */
export function useClubInvitationCount(userId: string, refreshKey: number): number {
  const changes = useCacheRevision(queryKey('club_invitations', userId));
  const { value } = useRead(
    userId,
    () => MembershipManager.getPendingInvitations(userId),
    `${refreshKey} ${changes}`,
  );
  return value?.length ?? 0;
}
