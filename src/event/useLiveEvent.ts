import { useEffect, useEffectEvent, useState } from 'react';
import { normalizeEvent } from '../data/events/normalizeEvent';
import type { Event } from '../data/records';
import { readEvent } from '../eventkit/eventReads';
import { eventStore, useEvent } from '../eventkit/eventStore';
import { useLiveEvents } from '../eventkit/liveEvents';
import { useEventBroadcasts } from '../eventkit/useEventBroadcasts';
import { headlinerRevealOf } from './headlinerReveal';

/**
 * Returns the latest state of an event: first the given row, then the stored one, then live updates. The
 * counts include people whom the viewer can't see.
 */
export function useLiveEvent(initialEvent: Event) {
  const [openedEvent] = useState(() => normalizeEvent(initialEvent));
  const event = useEvent(openedEvent);
  const { id } = event;

  const onOpen = useEffectEvent(() => {
    // The row's age is unknown, so treat it as the oldest: it only fills gaps.
    eventStore.learn([openedEvent], 0);
    void readEvent(id);
  });
  useEffect(() => onOpen(), [id]);
  useLiveEvents({ onMissed: () => void readEvent(id) });

  useEventBroadcasts(
    id,
    'counts',
    () => void readEvent(id),
    ({ here, touchdowns }) => {
      const counts = { id, here_count: here, touchdown_count: touchdowns } as Event;
      eventStore.learn([counts], undefined, true);
      return true;
    },
  );

  // The name is revealed once enough people are going. Refetch it, as the broadcast may have been missed.
  const { isRevealed, left } = headlinerRevealOf(event);
  const isRevealDue = !!event.secret_act && !isRevealed && left === 0;
  useEffect(() => {
    if (isRevealDue) void readEvent(id);
  }, [isRevealDue, id]);

  return { event, reload: async () => void (await readEvent(id)) };
}
