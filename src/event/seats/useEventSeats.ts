import { useRead } from '../../data/kit/useRead';
import type { RsvpTier } from '../../data/records';
import { eventStore, useStoredViewerStatus } from '../../eventkit/eventStore';
import { tierSpotsLeft } from '../../eventkit/tiers';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import { readSeats } from './readSeats';

/** Returns the current free spots and waitlists, including the user's own pending booking. */
export function useEventSeats(eventId: string, userId: string | null) {
  const { state, value, reload, change } = useRead(`${eventId} ${userId}`, () => readSeats(eventId));
  const { rsvp, tier, line: ownWaitlistKey } = useStoredViewerStatus(eventId);
  const ownTier = rsvp === 'not_going' ? null : tier;
  useEventBroadcasts(eventId, 'places', reload, (seats) => {
    // Apply the broadcast's counts only if the user has no pending booking or waitlist position. Otherwise
    // refetch, as the counts may or may not include it.
    const hasNoOwnChange =
      !eventStore.pendingRequestCount(eventId, 'tier') &&
      (value?.own_tier ?? null) === ownTier &&
      ownWaitlistKey === null &&
      (value?.own_line ?? null) === null &&
      value?.strangers === undefined;
    return hasNoOwnChange && change((current) => ({ ...current, ...seats }));
  });
  return {
    isReading: state === 'loading' && !value,
    hasFailed: state === 'error' && !value,
    reload,
    ownTier,
    ownWaitlistKey,
    nonMemberCount: value?.strangers ?? 0,
    /** Returns the number of free spots in a tier: null if there is no limit, undefined while loading. */
    left(seatTier: RsvpTier) {
      if (!value) return tierSpotsLeft(seatTier, 0) === null ? null : undefined;
      const ownChange = Number(ownTier === seatTier.id) - Number(value.own_tier === seatTier.id);
      return tierSpotsLeft(seatTier, (value.taken[seatTier.id] ?? 0) + ownChange);
    },
    waiting(waitlistKey: string) {
      const ownChange = Number(ownWaitlistKey === waitlistKey) - Number(value?.own_line === waitlistKey);
      return Math.max(0, (value?.waiting[waitlistKey] ?? 0) + ownChange);
    },
    /** Total of all waitlists, shown to the organiser. */
    totalWaiting: Object.values(value?.waiting ?? {}).reduce((sum, count) => sum + count, 0),
  };
}
