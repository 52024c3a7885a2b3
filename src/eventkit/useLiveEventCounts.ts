import { useEffect } from 'react';
import { watchEventCounts } from '../data/events/watchEventCounts';
import type { Event } from '../data/records';
import { eventStore } from './eventStore';

/** Keeps the public counts of all loaded events up to date. */
export function useLiveEventCounts() {
  useEffect(
    () =>
      watchEventCounts((events) =>
        eventStore.learn(events.filter(({ id }) => eventStore.event(id)) as Event[], undefined, true),
      ),
    [],
  );
}
