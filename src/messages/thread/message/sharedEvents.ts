import { useEffect } from 'react';
import { createKeyedStore, useKeyedValue } from '../../../core/store/keyedStore';
import { readEvents } from '../../../eventkit/eventReads';
import { eventStore, useStoredEvent } from '../../../eventkit/eventStore';
import { useLiveEvents } from '../../../eventkit/liveEvents';

/** What was read longer ago may have moved since, while no screen heard of it. */
const CACHE_TTL_MS = 60_000;

/** Whether the events that were asked for were read. */
const loadedEvents = createKeyedStore(false);
const requestedIds = new Set<string>();
const loadingIds = new Set<string>();

const isEventCached = (id: string) => !!eventStore.event(id)?.title;

async function readRequested() {
  const ids = [...requestedIds];
  requestedIds.clear();
  for (const id of ids) loadingIds.add(id);
  await readEvents(ids);
  for (const id of ids) {
    loadingIds.delete(id);
    loadedEvents.set(id, true);
  }
}

/** One read for all whose cards are drawn together; none for what some screen has read just now. */
function requestEvent(id: string, since: number) {
  if ((isEventCached(id) && eventStore.readAt(id) > since) || loadingIds.has(id)) return;
  loadedEvents.set(id, false);
  if (!requestedIds.size) setTimeout(() => void readRequested());
  requestedIds.add(id);
}

/** An event that somebody shared, as it is now. One that could not be read is asked for by the next card of it. */
export function useSharedEvent(id: string) {
  const event = useStoredEvent(id);
  const isLoaded = useKeyedValue(loadedEvents, id);
  useEffect(() => requestEvent(id, Date.now() - CACHE_TTL_MS), [id]);
  useLiveEvents({ onMissed: () => requestEvent(id, Date.now()) });
  const loadedEvent = event?.title ? event : null;
  return { event: loadedEvent, isLoading: !loadedEvent && !isLoaded };
}
