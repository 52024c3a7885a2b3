import { useEffect } from 'react';
import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import { createKeyed, useKeyed } from '../../../core/store/keyed';
import { normalizeEvents } from '../../../data/events/normalizeEvent';
import { EVENT_WITH_AUTHOR } from '../../../data/records';
import { eventStore, useKnownEvent } from '../../../eventkit/eventStore';

/** More ids do not fit into an address. */
const MAX_IDS = 100;

/** Whether the events that were asked for were read. */
const answered = createKeyed(false);
const wanted = new Set<string>();
const reading = new Set<string>();

const isKnown = (id: string) => !!eventStore.event(id)?.title;

async function readWanted() {
  const ids = [...wanted].slice(0, MAX_IDS);
  for (const id of ids) {
    wanted.delete(id);
    reading.add(id);
  }
  if (wanted.size) void readWanted();
  const askedAt = Date.now();
  const rows = await callRead('readSharedEvents', () =>
    backendClient.from('events').select(EVENT_WITH_AUTHOR).in('id', ids),
  );
  if (rows) eventStore.learn(normalizeEvents(rows), askedAt);
  for (const id of ids) {
    reading.delete(id);
    answered.set(id, true);
  }
}

/** One read for all whose cards are drawn together; none for what some screen has read already. */
function want(id: string) {
  if (isKnown(id) || reading.has(id)) return;
  answered.set(id, false);
  if (!wanted.size) setTimeout(() => void readWanted());
  wanted.add(id);
}

/** An event that somebody shared, as it is now. One that could not be read is asked for by the next card of it. */
export function useSharedEvent(id: string) {
  const event = useKnownEvent(id);
  const isAnswered = useKeyed(answered, id);
  useEffect(() => want(id), [id]);
  const known = event?.title ? event : null;
  return { event: known, isLoading: !known && !isAnswered };
}
