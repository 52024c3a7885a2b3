import { readEventTonight } from '../../data/events/feeds/eventTonight';
import { useRead } from '../../data/kit/useRead';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import type { EventPage } from '../useEventPage';

/**
 * Returns how many people have come so far, by ticket scan or Touch Down, including those who left. Undefined
 * while loading or after an error.
 */
export function useArrivedCount({ event, userId, here }: EventPage) {
  const { value, change, reload } = useRead(event.id, () => readEventTonight(event.id, userId, 'came'));
  useEventBroadcasts(event.id, 'counts', reload, ({ came: arrivedCount }) => change(() => arrivedCount));
  return value === undefined ? undefined : Math.max(value, here, event.touchdown_count ?? 0);
}
