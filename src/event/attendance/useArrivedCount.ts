import { readEventTonight } from '../../data/events/feeds/eventTonight';
import { useRead } from '../../data/kit/useRead';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import type { EventPage } from '../useEventPage';

/**
 * Everybody who was there until now, let in at the door or touched down, also those who have left. Not known while it
 * is read, or could not be.
 */
export function useArrivedCount({ event, userId, here }: EventPage) {
  const { value, change, reload } = useRead(event.id, () => readEventTonight(event.id, userId, 'came'));
  useEventBroadcasts(event.id, 'counts', reload, ({ came: arrivedCount }) => change(() => arrivedCount));
  return value === undefined ? undefined : Math.max(value, here, event.touchdown_count ?? 0);
}
