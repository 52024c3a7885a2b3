import { useEffect, useEffectEvent } from 'react';
import { ReelsObservers } from '../data/kit/observers';
import { RealtimeManager } from '../data/kit/realtimeManager';
import type { Event } from '../data/records';
import { readEvent } from './eventReads';
import { eventStore } from './eventStore';

interface LiveEventHandlers {
  /** Called when a new event is posted. */
  onPosted?: (event: Event) => void;
  /**
   * Called with the updated row when an event is changed, cancelled or deleted. `useIsEventListed` removes
   * inactive events from lists.
   */
  onChanged?: (event: Event) => void;
  /** Called when an event has a new time or location. */
  onMoved?: (event: Event) => void;
  /** Called when changes may have been missed, so the visible data has to be refetched. */
  onMissed: () => void;
}

const liveEventListeners = new Set<LiveEventHandlers>();
let close: (() => void) | null = null;

/**
 * Returns whether the event is by a new host whom the viewer doesn't follow. Such events are ranked last, so
 * they aren't inserted live.
 */
export const isByUnfollowedNewHost = (event: Event) =>
  !!event.stands_last && !eventStore.isFollowing(event.author_id);

function handleChange(event: Event) {
  const wasHeldBack = eventStore.event(event.id)?.auto_hidden;
  eventStore.learn([event]);
  // While an event was suspended, only its ticket details were readable. Live rows don't include the host, so
  // refetch it.
  if (wasHeldBack && event.auto_hidden === false) void readEvent(event.id);
  // Deletions contain only the id, so use the stored row.
  const now = eventStore.event(event.id) ?? event;
  for (const { onChanged } of liveEventListeners) onChanged?.(now);
}
eventStore.watchMoves((event) => {
  for (const { onMoved } of liveEventListeners) onMoved?.(event);
});

/** Adds a listener to the shared realtime subscription, which stays open while it has listeners. */
function subscribe(listener: LiveEventHandlers) {
  liveEventListeners.add(listener);
  close ??= RealtimeManager.subscribeToFeed(
    (event) => {
      eventStore.learn([event]);
      if (isByUnfollowedNewHost(event)) return;
      for (const { onPosted } of liveEventListeners) onPosted?.(event);
    },
    handleChange,
    {
      onRemoved: (id) => handleChange({ id, status: 'deleted' } as Event),
      onReturn() {
        for (const { onMissed } of liveEventListeners) onMissed();
      },
    },
  );
  return () => {
    liveEventListeners.delete(listener);
    if (liveEventListeners.size) return;
    close?.();
    close = null;
  };
}

/**
 * Watches changes to all visible events. `onMissed` is called on reconnect and when the app becomes visible
 * again.
 */
export function useLiveEvents({ onPosted, onChanged, onMoved, onMissed }: LiveEventHandlers) {
  const handlePosted = useEffectEvent((event: Event) => onPosted?.(event));
  const handleChanged = useEffectEvent((event: Event) => onChanged?.(event));
  const handleMoved = useEffectEvent((event: Event) => onMoved?.(event));
  const handleMissed = useEffectEvent(() => onMissed());
  useEffect(
    () =>
      subscribe({
        onPosted: (event) => handlePosted(event),
        onChanged: (event) => handleChanged(event),
        onMoved: (event) => handleMoved(event),
        onMissed: () => handleMissed(),
      }),
    [],
  );
}

// Apply follows from other screens, such as a profile.
ReelsObservers.subscribe('user_follow_changed', ({ userId, isFollowing }) =>
  eventStore.learnFollow(userId, isFollowing),
);
// Blocking or unblocking a host changes which events are listed.
ReelsObservers.subscribe('user_block_changed', ({ userId, isBlocked }) => {
  eventStore.block(userId, isBlocked);
  for (const { onMissed } of liveEventListeners) onMissed();
});
