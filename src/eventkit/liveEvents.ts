import { useEffect, useEffectEvent } from 'react';
import { ReelsObservers } from '../data/kit/observers';
import { RealtimeManager } from '../data/kit/realtimeManager';
import type { Event } from '../data/records';
import { readEvent } from './eventReads';
import { eventStore } from './eventStore';

interface LiveEventHandlers {
  /** Somebody posted an event just now. */
  onPosted?: (event: Event) => void;
  /** An event was changed, called off or removed: its row as it is by now. What is off leaves lists by `useStanding`. */
  onChanged?: (event: Event) => void;
  /** An event was put to another time or place. */
  onMoved?: (event: Event) => void;
  /** Changes may have gone by unheard: read anew what is shown. */
  onMissed: () => void;
}

const liveEventListeners = new Set<LiveEventHandlers>();
let close: (() => void) | null = null;

/** A new host's event comes with the next read, should it be one of the few that this viewer's lists show. */
export const isByUnfollowedNewHost = (event: Event) =>
  !!event.stands_last && !eventStore.isFollowing(event.author_id);

function handleChange(event: Event) {
  const wasHeldBack = eventStore.event(event.id)?.auto_hidden;
  eventStore.learn([event]);
  // Of what was held back a ticket was all there was to read: its host is in no row that comes live.
  if (wasHeldBack && event.auto_hidden === false) void readEvent(event.id);
  // A removal tells the id alone.
  const now = eventStore.event(event.id) ?? event;
  for (const { onChanged } of liveEventListeners) onChanged?.(now);
}
eventStore.watchMoves((event) => {
  for (const { onMoved } of liveEventListeners) onMoved?.(event);
});

/** One live reading of events for all screens: it opens with the first reader and closes with the last. */
function subscribe(reader: LiveEventHandlers) {
  liveEventListeners.add(reader);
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
    liveEventListeners.delete(reader);
    if (liveEventListeners.size) return;
    close?.();
    close = null;
  };
}

/** Keeps all events on screen as they are at this moment. What comes back into sight reads anew by itself. */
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

// Follows that are made elsewhere, on a profile say.
ReelsObservers.subscribe('user_follow_changed', ({ userId, isFollowing }) =>
  eventStore.learnFollow(userId, isFollowing),
);
// Lists were read without, or with, what this person hosts.
ReelsObservers.subscribe('user_block_changed', ({ userId, isBlocked }) => {
  eventStore.block(userId, isBlocked);
  for (const { onMissed } of liveEventListeners) onMissed();
});
