import { useEffect } from 'react';
import { createKeyed, useKeyed } from '../../../core/store/keyed';
import { eventStore, useKnownEvent } from '../../../eventkit/eventStore';
import { useLiveEvents } from '../../../eventkit/liveEvents';
import { readEvents } from '../../../eventkit/reads';

/** What was read longer ago may have moved since, while no screen heard of it. */
const FRESH_MS = 60_000;

/** Whether the events that were asked for were read. */
const answered = createKeyed(false);
const wanted = new Set<string>();
const reading = new Set<string>();

const isKnown = (id: string) => !!eventStore.event(id)?.title;

async function readWanted() {
  const ids = [...wanted];
  wanted.clear();
  for (const id of ids) reading.add(id);
  await readEvents(ids);
  for (const id of ids) {
    reading.delete(id);
    answered.set(id, true);
  }
}

/** One read for all whose cards are drawn together; none for what some screen has read just now. */
function want(id: string, since: number) {
  if ((isKnown(id) && eventStore.readAt(id) > since) || reading.has(id)) return;
  answered.set(id, false);
  if (!wanted.size) setTimeout(() => void readWanted());
  wanted.add(id);
}

/** An event that somebody shared, as it is now. One that could not be read is asked for by the next card of it. */
export function useSharedEvent(id: string) {
  const event = useKnownEvent(id);
  const isAnswered = useKeyed(answered, id);
  useEffect(() => want(id, Date.now() - FRESH_MS), [id]);
  useLiveEvents({ onMissed: () => want(id, Date.now()) });
  const known = event?.title ? event : null;
  return { event: known, isLoading: !known && !isAnswered };
}
