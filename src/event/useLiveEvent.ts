import { useEffect, useEffectEvent, useState } from 'react';
import { backendClient } from '../core/backend/backendClient';
import { callRead } from '../core/backend/requests';
import { type RowFeed, useRowFeed } from '../core/backend/useRowFeed';
import { useLatest } from '../core/hooks/useLatest';
import { readEventCounts } from '../data/events/eventCounts';
import { FeedManager } from '../data/events/feedManager';
import { normalizeEvent } from '../data/events/normalizeEvent';
import { QueryCache } from '../data/kit/queryCache';
import type { Event } from '../data/records';
import { headliner } from './headliner';

const known = (row: object) =>
  Object.fromEntries(Object.entries(row).filter(([, value]) => value !== undefined)) as Partial<Event>;

const GONE = { status: 'deleted' };

/** Whether nobody can read the event any more; false while the backend does not say so. */
const isGone = async (id: string) =>
  (await callRead('isGone', () => backendClient.from('events').select('id').eq('id', id).maybeSingle())) ===
  null;

/**
 * The event as it is at this moment: first what the opener knew, then what is stored, then every change.
 * Its row carries the counts, people in hiding included.
 */
export function useLiveEvent(given: Event) {
  const [event, setEvent] = useState(() => normalizeEvent(given));
  const [here, setHere] = useState(0);
  const startRead = useLatest();
  const startCount = useLatest();
  const { id } = event;

  const patch = (change: (now: Event) => Partial<Event>) => setEvent((now) => ({ ...now, ...change(now) }));

  const read = async () => {
    const isLatest = startRead();
    QueryCache.invalidate(`event:${id}`);
    const row = await FeedManager.fetchSingle(id);
    // No row may also mean no connection.
    const now = row ?? ((await isGone(id)) ? GONE : null);
    if (now && isLatest()) patch(() => now);
  };

  const countHere = async () => {
    const isLatest = startCount();
    const counts = await readEventCounts(id);
    if (counts && isLatest()) setHere(counts.here);
  };

  const onOpen = useEffectEvent(read);
  useEffect(() => void onOpen(), [id]);

  const onRow = ({ new: row }: { new: object }) => patch(() => known(normalizeEvent(row)));
  const onGone = () => patch(() => GONE);
  const feeds: RowFeed[] = [
    { table: 'events', event: 'UPDATE', filter: `id=eq.${id}`, onRow },
    { table: 'event_removals', event: 'INSERT', filter: `event_id=eq.${id}`, onRow: onGone },
    // Deletes tell the key alone, and of every event.
    { table: 'events', event: 'DELETE', onRow: ({ old }) => 'id' in old && old.id === id && onGone() },
  ];
  useRowFeed(`event_${id}`, feeds, { reload: () => void read(), resubscribe: true });

  const { touchdown_count, here_count } = event;
  const onCame = useEffectEvent(() => (touchdown_count ? void countHere() : setHere(0)));
  useEffect(() => onCame(), [touchdown_count, here_count]);

  // The name of a secret headliner is stored when enough people are going; it may have been missed.
  const { isRevealed, left } = headliner(event);
  const isDue = !!event.secret_act && !isRevealed && left === 0;
  useEffect(() => {
    if (isDue) void onOpen();
  }, [isDue]);

  return {
    event,
    here,
    patch,
    reload: async () => void (await Promise.all([read(), touchdown_count ? countHere() : null])),
  };
}
