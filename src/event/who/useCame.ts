import { readTonight } from '../../data/events/feeds/tonight';
import { useRead } from '../../data/kit/useRead';
import { useEventNews } from '../../eventkit/useEventNews';
import type { EventPage } from '../useEventPage';

/**
 * Everybody who was there until now, let in at the door or touched down, also those who have left. Not known while it
 * is read, or could not be.
 */
export function useCame({ event, userId, here }: EventPage) {
  const { value, change, reload } = useRead(event.id, () => readTonight(event.id, userId, 'came'));
  useEventNews(event.id, 'counts', reload, ({ came }) => change(() => came));
  return value === undefined ? undefined : Math.max(value, here, event.touchdown_count ?? 0);
}
