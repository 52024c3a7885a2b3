import { useRef } from 'react';
import { readTonight } from '../../data/events/tonight';
import { useRead } from '../../data/kit/useRead';
import { useEventNews } from '../../eventkit/useEventNews';
import type { EventPage } from '../useEventPage';

/** On a festival's later days the door counts today's guests alone; who came before is read anew this often. */
const AGAIN_MS = 20_000;

/**
 * Everybody who was there until now, let in at the door or touched down, also those who have left. Not known while it
 * is read, or could not be.
 */
export function useCame({ event, userId, here }: EventPage) {
  const { value, change, reload } = useRead(event.id, () => readTonight(event.id, userId, 'came'));
  const readAt = useRef(0);
  useEventNews(event.id, 'door', reload, (door) => {
    const isDue = !!event.end_date && Date.now() > readAt.current + AGAIN_MS;
    if (isDue) readAt.current = Date.now();
    return !isDue && change((came) => Math.max(came, door));
  });
  return value === undefined ? undefined : Math.max(value, here, event.touchdown_count ?? 0);
}
