import { useEffect } from 'react';
import { createKeyedStore, useKeyedValue } from '../../../core/store/keyedStore';
import { readEvents } from '../../../eventkit/eventReads';
import { eventStore, useStoredEvent } from '../../../eventkit/eventStore';
import { useLiveEvents } from '../../../eventkit/liveEvents';

/** Cached events older than this are refetched. */
const CACHE_TTL_MS = 60_000;

/** Event ids whose request has finished. */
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

/** Batches the requests of cards that render together; skips recently fetched events. */
function requestEvent(id: string, since: number) {
  if ((isEventCached(id) && eventStore.readAt(id) > since) || loadingIds.has(id)) return;
  loadedEvents.set(id, false);
  if (!requestedIds.size) setTimeout(() => void readRequested());
  requestedIds.add(id);
}

/**
 * Returns a shared event in its current state. After a failed request, the next card of the event retries.
 */
export function useSharedEvent(id: string) {
  const event = useStoredEvent(id);
  const isLoaded = useKeyedValue(loadedEvents, id);
  useEffect(() => requestEvent(id, Date.now() - CACHE_TTL_MS), [id]);
  useLiveEvents({ onMissed: () => requestEvent(id, Date.now()) });
  const loadedEvent = event?.title ? event : null;
  return { event: loadedEvent, isLoading: !loadedEvent && !isLoaded };
}
