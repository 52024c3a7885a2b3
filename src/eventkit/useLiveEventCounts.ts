import { useEffect } from 'react';
import { watchEventCounts } from '../data/events/watchEventCounts';
import type { Event } from '../data/records';
import { eventStore } from './eventStore';

/** Keeps the numbers of all events that any screen knows as they are at this moment. */
export function useLiveEventCounts() {
  useEffect(
    () =>
      watchEventCounts((events) =>
        eventStore.learn(events.filter(({ id }) => eventStore.event(id)) as Event[], undefined, true),
      ),
    [],
  );
}
