import { useEffect, useRef } from 'react';
import { readTonight } from '../data/events/feeds/tonight';
import { useRead } from '../data/kit/useRead';
import { useEventNews } from '../eventkit/useEventNews';

/** A thousand open pages don't all ask for names each time somebody is let in. */
const NAMES_MS = 20_000;

/** How many were let in, told as it changes, and who came last. */
export function useDoor(eventId: string, userId: string | null) {
  const count = useRead(eventId, () => readTonight(eventId, userId, 'door'));
  const names = useRead(`${eventId} ${userId}`, () => readTonight(eventId, userId, 'arrivals'));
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
    }, NAMES_MS);
  };
  useEventNews(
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
  useEventNews(eventId, 'guests', () => {
    if (names.value?.length) readNames();
  });
  return { state: count.state, count: count.value, reload: count.reload, arrivals: names.value ?? [] };
}
