import { useEffect, useRef } from 'react';
import { readEventTonight } from '../data/events/feeds/eventTonight';
import { useRead } from '../data/kit/useRead';
import { useEventBroadcasts } from '../eventkit/useEventBroadcasts';

/** Limits requests from thousands of open pages when guests are admitted. */
const NAMES_REFRESH_MS = 20_000;

/** Returns the live number of admitted guests and the latest arrivals. */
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
  // Refresh the names when a guest changes their privacy mode or blocks another guest, even without new
  // arrivals.
  useEventBroadcasts(eventId, 'guests', () => {
    if (names.value?.length) readNames();
  });
  return { state: count.state, count: count.value, reload: count.reload, arrivals: names.value ?? [] };
}
