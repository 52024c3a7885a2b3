import { useEffect, useEffectEvent } from 'react';
import { ReelsObservers } from '../data/kit/observers';
import { RealtimeManager } from '../data/kit/realtimeManager';
import type { Event } from '../data/records';
import { eventStore } from './eventStore';
import { readEvent } from './reads';

interface Reader {
  /** Somebody posted an event just now. */
  onPosted?: (event: Event) => void;
  /** An event was changed, called off or removed: its row as it is by now. What is off leaves lists by `useStanding`. */
  onChanged?: (event: Event) => void;
  /** An event was put to another time or place. */
  onMoved?: (event: Event) => void;
  /** Changes may have gone by unheard: read anew what is shown. */
  onMissed: () => void;
}

const readers = new Set<Reader>();
let close: (() => void) | null = null;

/** A new host's event comes with the next read, should it be one of the few that this viewer's lists show. */
export const isOfNewHost = (event: Event) => !!event.stands_last && !eventStore.isFollowing(event.author_id);

function change(event: Event) {
  const wasHeldBack = eventStore.event(event.id)?.auto_hidden;
  eventStore.learn([event]);
  // Of what was held back a ticket was all there was to read: its host is in no row that comes live.
  if (wasHeldBack && event.auto_hidden === false) void readEvent(event.id);
  // A removal tells the id alone.
  const now = eventStore.event(event.id) ?? event;
  for (const { onChanged } of readers) onChanged?.(now);
}
eventStore.watchMoves((event) => {
  for (const { onMoved } of readers) onMoved?.(event);
});

/** One live reading of events for all screens: it opens with the first reader and closes with the last. */
function join(reader: Reader) {
  readers.add(reader);
  close ??= RealtimeManager.subscribeToFeed(
    (event) => {
      eventStore.learn([event]);
      if (isOfNewHost(event)) return;
      for (const { onPosted } of readers) onPosted?.(event);
    },
    change,
    {
      onRemoved: (id) => change({ id, status: 'deleted' } as Event),
      onReturn() {
        for (const { onMissed } of readers) onMissed();
      },
    },
  );
  return () => {
    readers.delete(reader);
    if (readers.size) return;
    close?.();
    close = null;
  };
}

/** Keeps all events on screen as they are at this moment. What comes back into sight reads anew by itself. */
export function useLiveEvents({ onPosted, onChanged, onMoved, onMissed }: Reader) {
  const posted = useEffectEvent((event: Event) => onPosted?.(event));
  const changed = useEffectEvent((event: Event) => onChanged?.(event));
  const moved = useEffectEvent((event: Event) => onMoved?.(event));
  const missed = useEffectEvent(() => onMissed());
  useEffect(
    () =>
      join({
        onPosted: (event) => posted(event),
        onChanged: (event) => changed(event),
        onMoved: (event) => moved(event),
        onMissed: () => missed(),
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
  for (const { onMissed } of readers) onMissed();
});
