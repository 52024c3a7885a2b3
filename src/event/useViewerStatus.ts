import { useEffect, useEffectEvent, useRef } from 'react';
import { withSoftTimeout } from '../core/withTimeout';
import { OfflineTickets } from '../data/events/door/offlineTickets';
import type { Event } from '../data/records';
import { readViewerEventStates } from '../eventkit/eventReads';
import { eventStore, useIsFollowingHost, useViewerEventState } from '../eventkit/eventStore';
import { useLiveEvents } from '../eventkit/liveEvents';
import { useEventBroadcasts } from '../eventkit/useEventBroadcasts';
import { useRsvpSync } from './useRsvpSync';

/** When somebody comes back, all that listens asks anew within this time. */
const REFETCH_DEBOUNCE_MS = 1500;

/** What the viewer did with the event, and whether they follow who invites. */
export function useViewerStatus(event: Event, userId: string | null, isClosed: boolean) {
  const { id } = event;
  const marks = useViewerEventState(id);
  const viewerStatus = {
    ...marks,
    // Nobody else reads as much, but for who may come or performs there.
    answer: marks.answer ?? (isClosed && event.has_ticket !== false ? 'going' : null),
    isFollowing: useIsFollowingHost(event.author_id),
  };
  const read = async () => {
    if (!userId) return;
    if (await withSoftTimeout(readViewerEventStates([id], userId))) return;
    // Without a connection the ticket that lies here says that they are going.
    const ticket = await OfflineTickets.find(userId, id);
    if (ticket && !eventStore.marks(id).answer)
      eventStore.learnMarks(
        id,
        { answer: 'going', tier: ticket.rsvp.tier_id ?? null, performs: !!ticket.rsvp.performs },
        0,
      );
  };
  const onOpen = useEffectEvent(read);
  useEffect(() => void onOpen(), [id, userId, isClosed]);
  const refetchTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  /** One reading for all who ask for it at about the same time. */
  const renew = () => {
    refetchTimer.current ??= setTimeout(() => {
      refetchTimer.current = undefined;
      void read();
    }, REFETCH_DEBOUNCE_MS);
  };
  useLiveEvents({ onMissed: renew });
  useRsvpSync(userId);
  // Whoever performs there pays nothing, for as long as they are on the line-up.
  useEventBroadcasts(id, 'tagged', renew);
  return { standing: viewerStatus, read, renew };
}
