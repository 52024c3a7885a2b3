import { useEffect, useEffectEvent, useState } from 'react';
import { AnalyticsManager, type ProfileStats } from '../../data/business/analyticsManager';
import { TicketManager } from '../../data/events/door/ticketManager';
import { isDoorShut } from '../../data/events/eventHours';
import { ownAnswers } from '../../data/events/ownAnswers';
import { keyOf } from '../../data/kit/cacheKeys';
import { OwnPageCache } from '../../data/kit/twoLevelCache';
import { useOutdated } from '../../data/kit/useOutdated';
import { useRead } from '../../data/kit/useRead';
import { MembershipManager } from '../../data/sport/membershipManager';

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
      return tickets?.filter(({ event }) => !isDoorShut(event, new Date())).length;
    },
    String(refreshKey),
  );
  const [cached, setCached] = useState<number>();
  useEffect(() => {
    if (value !== undefined) void OwnPageCache.save(cacheKey, value);
    else void OwnPageCache.getStale<number>(cacheKey).then((count) => count !== null && setCached(count));
  }, [cacheKey, value]);
  const onRsvp = useEffectEvent(reload);
  useEffect(() => ownAnswers.watch(userId, { onRow: () => onRsvp() }), [userId]);
  return value ?? cached;
}

/** How many clubs wait for the person's answer. */
export function useClubInvitations(userId: string, turn: number): number {
  const changes = useOutdated(keyOf('club_invitations', userId));
  const { value } = useRead(
    userId,
    () => MembershipManager.getPendingInvitations(userId),
    `${turn} ${changes}`,
  );
  return value?.length ?? 0;
}
