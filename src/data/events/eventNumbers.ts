import { watchNews } from '../kit/news';
import { outdated } from '../kit/outdated';
import type { Event } from '../records';

export type EventNumbers = Pick<Event, 'id' | 'vibe_count' | 'going'> & Partial<Event>;

/** How many like events, come and are there, as it changes anywhere; whoever missed some reads their lists anew anyway. */
export const watchEventNumbers = (onNumbers: (events: EventNumbers[]) => void) =>
  watchNews('events', {
    kind: 'counts',
    read() {},
    take(events: EventNumbers[]) {
      for (const { id } of events) outdated('eventRow', { eventId: id });
      onNumbers(events);
      return true;
    },
  });
