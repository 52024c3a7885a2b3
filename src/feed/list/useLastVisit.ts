import { useEffect, useEffectEvent } from 'react';
import type { LastVisit } from '../../data/events/keptEvents';
import type { Event } from '../../data/records';
import { eventStore } from '../../eventkit/eventStore';

const PAUSE_MS = 1000;

const keptEvents = () => import('../../data/events/keptEvents');

/** The list's own rows stay as they were read. */
const asKnown = (event: Event) => ({
  ...event,
  ...eventStore.event(event.id),
  _readAt: eventStore.readAt(event.id),
});

interface LastVisitOptions {
  userId: string | null;
  isReady: boolean;
  /** The list that the feed opens with, as it stands now; null while another one is shown, or none was read. */
  events: Event[] | null;
  onFound: (found: LastVisit) => void;
}

/** Keeps the opening list for the next visit, and tells the one of the last: it holds what this person may see. */
export function useLastVisit({ userId, isReady, events, onFound }: LastVisitOptions) {
  'use no memo'; // it draws nothing, and its code is there before the first card
  const tell = useEffectEvent(onFound);
  useEffect(() => {
    if (!isReady) return;
    let gone = false;
    keptEvents()
      .then(({ lastVisit }) => lastVisit(userId))
      .then((found) => found && !gone && tell(found))
      .catch(() => {});
    return () => {
      gone = true;
    };
  }, [isReady, userId]);

  useEffect(() => {
    if (!events?.length) return;
    const keep = () =>
      keptEvents()
        .then(({ keepList }) => keepList(events.map(asKnown), userId))
        .catch(() => {});
    const timer = setTimeout(keep, PAUSE_MS);
    return () => clearTimeout(timer);
  }, [events, userId]);
}
