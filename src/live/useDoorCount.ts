import { useEffect, useRef } from 'react';
import { readEventTonight } from '../data/events/feeds/eventTonight';
import { useRead } from '../data/kit/useRead';
import { useEventBroadcasts } from '../eventkit/useEventBroadcasts';

/** A thousand open pages don't all ask for names each time somebody is let in. */
const NAMES_REFRESH_MS = 20_000;

/** How many were let in, told as it changes, and who came last. */
export function useDoorCount(eventId: string, userId: string | null) {
  const count = useRead(eventId, () => readEventTonight(eventId, userId, 'door'));
  const names = useRead(`${eventId} ${userId}`, () => readEventTonight(eventId, userId, 'arrivals'));
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(
    () => () => {
      clearTimeout(timer.current);
      timer.current = undefined;
    },
    [eventId, userId],
  );
  const readNames = () => {
    if (!userId || timer.current) return;
    names.reload();
    timer.current = setTimeout(() => {
      timer.current = undefined;
      names.reload();
    }, NAMES_REFRESH_MS);
  };
  useEventBroadcasts(
    eventId,
    'door',
    () => {
      count.reload();
      readNames();
    },
    (door) => {
      readNames();
      return count.change(() => door);
    },
  );
  // Whoever hides or blocks somebody leaves the names too, also when nobody else comes in.
  useEventBroadcasts(eventId, 'guests', () => {
    if (names.value?.length) readNames();
  });
  return { state: count.state, count: count.value, reload: count.reload, arrivals: names.value ?? [] };
}
