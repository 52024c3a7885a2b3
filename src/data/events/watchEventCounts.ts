import { watchBroadcasts } from '../kit/broadcasts';
import { invalidate } from '../kit/invalidate';
import type { Event } from '../records';

export type EventCountUpdate = Pick<Event, 'id' | 'vibe_count' | 'going'> & Partial<Event>;

/** How many like events, come and are there, as it changes anywhere; whoever missed some reads their lists anew anyway. */
export const watchEventCounts = (onNumbers: (events: EventCountUpdate[]) => void) =>
  watchBroadcasts('events', {
    kind: 'counts',
    read() {},
    take(events: EventCountUpdate[]) {
      for (const { id } of events) invalidate('eventRow', { eventId: id });
      onNumbers(events);
      return true;
    },
  });
