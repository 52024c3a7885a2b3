import { useEffect, useEffectEvent, useState } from 'react';
import { useLatest } from '../core/hooks/useLatest';
import { readTonight } from '../data/events/feeds/tonight';
import { normalizeEvent } from '../data/events/normalizeEvent';
import type { Event } from '../data/records';
import { eventStore, useEvent } from '../eventkit/eventStore';
import { useLiveEvents } from '../eventkit/liveEvents';
import { readEvent } from '../eventkit/reads';
import { useEventNews } from '../eventkit/useEventNews';
import { headliner } from './headliner';

/**
 * The event as it is at this moment: first what the opener knew, then what is stored, then every change.
 * Its row carries the counts, people in hiding included.
 */
export function useLiveEvent(given: Event, userId: string | null) {
  const [opened] = useState(() => normalizeEvent(given));
  const event = useEvent(opened);
  const [here, setHere] = useState(0);
  const startCount = useLatest();
  const { id } = event;

  const countHere = async () => {
    const isLatest = startCount();
    const count = await readTonight(id, userId, 'here');
    if (count !== undefined && isLatest()) setHere(count);
  };

  const onOpen = useEffectEvent(() => {
    // Nobody says how old it is: it only fills gaps.
    eventStore.learn([opened], 0);
    void readEvent(id);
  });
  useEffect(() => onOpen(), [id]);
  useLiveEvents({ onMissed: () => void readEvent(id) });

  const hasTouchDowns = !!event.touchdown_count;
  const onFirst = useEffectEvent(() => (hasTouchDowns ? void countHere() : setHere(0)));
  useEffect(() => onFirst(), [id, hasTouchDowns]);
  useEventNews(
    id,
    'counts',
    () => void countHere(),
    (counts) => {
      startCount();
      setHere(counts.here);
      return true;
    },
  );

  // The name of a secret headliner is stored when enough people are going; it may have been missed.
  const { isRevealed, left } = headliner(event);
  const isDue = !!event.secret_act && !isRevealed && left === 0;
  useEffect(() => {
    if (isDue) void readEvent(id);
  }, [isDue, id]);

  return {
    event,
    here,
    reload: async () => void (await Promise.all([readEvent(id), hasTouchDowns ? countHere() : null])),
  };
}
