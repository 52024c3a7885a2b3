import { watchBroadcasts } from '../kit/broadcasts';
import { invalidate } from '../kit/invalidate';
import type { Event } from '../records';

export type EventCountUpdate = Pick<Event, 'id' | 'vibe_count' | 'going'> & Partial<Event>;

/**
 * Subscribes to changed like, RSVP and attendance counts. Missed updates need no handling, because lists
 * refetch after a reconnect.
 */
export const watchEventCounts = (onCounts: (events: EventCountUpdate[]) => void) =>
  watchBroadcasts('events', {
    kind: 'counts',
    applyUpdate(events: EventCountUpdate[]) {
      for (const { id } of events) invalidate('eventRow', { eventId: id });
      onCounts(events);
      return true;
    },
  });
