import { useEffect, useEffectEvent, useRef } from 'react';
import { withSoftTimeout } from '../core/withTimeout';
import { OfflineTickets } from '../data/events/door/offlineTickets';
import type { Event } from '../data/records';
import { refreshViewerStatuses } from '../eventkit/eventReads';
import { eventStore, useIsFollowingHost, useStoredViewerStatus } from '../eventkit/eventStore';
import { useLiveEvents } from '../eventkit/liveEvents';
import { useEventBroadcasts } from '../eventkit/useEventBroadcasts';
import { useRsvpSync } from './useRsvpSync';

/** Delay that combines the refetches requested by several listeners after a reconnect. */
const REFETCH_DEBOUNCE_MS = 1500;

/** Returns the viewer's RSVP and other actions for an event, and whether they follow the organiser. */
export function useViewerStatus(event: Event, userId: string | null, isClosed: boolean) {
  const { id } = event;
  const storedStatus = useStoredViewerStatus(id);
  const viewerStatus = {
    ...storedStatus,
    // A suspended event is only readable for people who are going or performing.
    rsvp: storedStatus.rsvp ?? (isClosed && event.has_ticket !== false ? 'going' : null),
    isFollowing: useIsFollowingHost(event.author_id),
  };
  const read = async () => {
    if (!userId) return;
    if (await withSoftTimeout(refreshViewerStatuses([id], userId))) return;
    // Offline, a cached ticket shows that the user is going.
    const ticket = await OfflineTickets.find(userId, id);
    if (ticket && !eventStore.viewerStatus(id).rsvp)
      eventStore.updateViewerStatus(
        id,
        { rsvp: 'going', tier: ticket.rsvp.tier_id ?? null, performs: !!ticket.rsvp.performs },
        0,
      );
  };
  const onOpen = useEffectEvent(read);
  useEffect(() => void onOpen(), [id, userId, isClosed]);
  const refetchTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  /** Combines several refetch requests into one. */
  const refresh = () => {
    refetchTimer.current ??= setTimeout(() => {
      refetchTimer.current = undefined;
      void read();
    }, REFETCH_DEBOUNCE_MS);
  };
  useLiveEvents({ onMissed: refresh });
  useRsvpSync(userId);
  // Performers need no paid ticket, so update the status when the line-up changes.
  useEventBroadcasts(id, 'tagged', refresh);
  return { viewerStatus, read, refresh };
}
