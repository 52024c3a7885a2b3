import { useEffect, useRef, useState } from 'react';
import { ownList } from '../core/store/ownList';
import { storage } from '../core/store/storage';
import { isOver } from '../data/events/eventHours';
import type { Event } from '../data/records';
import { useStanding } from '../eventkit/eventStore';
import { cardState } from './cardState';

const GUEST_KEY = '@zuzez_journey_guest_v1';
const NOTHING: Event[] = [];

/** The events that somebody pinned to visit, in the order of pinning; kept on this device. */
export function useJourney(userId: string | null) {
  const key = userId ? `@zuzez_journey_${userId}_v1` : GUEST_KEY;
  const [kept, setKept] = useState({ key, events: NOTHING });
  const stands = useStanding();
  const pinned = (kept.key === key ? kept.events : NOTHING).filter(stands);
  const changed = useRef(false);

  useEffect(() => {
    let current = true;
    changed.current = false;
    void ownList<Event>(key, GUEST_KEY).then((stored) => {
      if (!current || changed.current) return;
      const events = stored.filter((event) => event?.id && !isOver(event, new Date()));
      setKept({ key, events });
      // Those of whoever was here before are not pinned here.
      for (const [id] of cardState.entries()) cardState.change(id, { isRoute: false });
      for (const { id } of events) cardState.change(id, { isRoute: true });
    });
    return () => {
      current = false;
    };
  }, [key]);

  return {
    pinned,
    /** Answers whether it is pinned now. */
    toggle(event: Event) {
      const isPinned = !pinned.some(({ id }) => id === event.id);
      const events = isPinned ? [...pinned, event] : pinned.filter(({ id }) => id !== event.id);
      changed.current = true;
      setKept({ key, events });
      cardState.change(event.id, { isRoute: isPinned });
      void storage.setJson(key, events);
      return isPinned;
    },
  };
}
