import { useEffect, useRef, useState } from 'react';
import { readOwnList } from '../core/store/readOwnList';
import { storage } from '../core/store/storage';
import { isOver } from '../data/events/eventHours';
import type { Event } from '../data/records';
import { useIsEventListed } from '../eventkit/eventStore';
import { cardStateStore } from './cardStateStore';

const SIGNED_OUT_KEY = '@zuzez_journey_guest_v1';
const EMPTY_JOURNEY: Event[] = [];

/**
 * Returns the events that the user has added to their journey, in that order. They are saved on this device.
 */
export function useJourney(userId: string | null) {
  const key = userId ? `@zuzez_journey_${userId}_v1` : SIGNED_OUT_KEY;
  const [journey, setJourney] = useState({ key, events: EMPTY_JOURNEY });
  const isListed = useIsEventListed();
  const pinned = (journey.key === key ? journey.events : EMPTY_JOURNEY).filter(isListed);
  const changed = useRef(false);

  useEffect(() => {
    let current = true;
    changed.current = false;
    void readOwnList<Event>(key, SIGNED_OUT_KEY).then((savedEvents) => {
      if (!current || changed.current) return;
      const events = savedEvents.filter((event) => event?.id && !isOver(event, new Date()));
      setJourney({ key, events });
      // Remove the marks of the previous user.
      for (const [id] of cardStateStore.entries()) cardStateStore.change(id, { isRoute: false });
      for (const { id } of events) cardStateStore.change(id, { isRoute: true });
    });
    return () => {
      current = false;
    };
  }, [key]);

  return {
    pinned,
    /** Adds or removes the event. Returns whether it is in the journey now. */
    toggle(event: Event) {
      const isPinned = !pinned.some(({ id }) => id === event.id);
      const events = isPinned ? [...pinned, event] : pinned.filter(({ id }) => id !== event.id);
      changed.current = true;
      setJourney({ key, events });
      cardStateStore.change(event.id, { isRoute: isPinned });
      void storage.setJson(key, events);
      return isPinned;
    },
  };
}
