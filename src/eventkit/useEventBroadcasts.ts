import { useEffect, useEffectEvent } from 'react';
import {
  type EventBroadcastListener,
  type EventBroadcastType,
  watchEventBroadcasts,
} from '../data/events/eventBroadcasts';

/**
 * Subscribes to one type of broadcasts of an event. `applyUpdate` applies the payload and returns whether
 * that was enough. If not, or if broadcasts were missed, `read` is called within `getRefetchDelay()`
 * milliseconds.
 */
export function useEventBroadcasts<K extends EventBroadcastType>(
  eventId: string,
  kind: K,
  read: () => void,
  applyUpdate: EventBroadcastListener<K>['applyUpdate'] = () => false,
  getRefetchDelay = () => 0,
) {
  const onRead = useEffectEvent(read);
  const onPayload = useEffectEvent(applyUpdate);
  const onDelayRequest = useEffectEvent(getRefetchDelay);
  useEffect(
    () =>
      watchEventBroadcasts(eventId, {
        kind,
        read: () => onRead(),
        applyUpdate: (payload, isNext) => onPayload(payload, isNext),
        getRefetchDelay: () => onDelayRequest(),
      }),
    [eventId, kind],
  );
}
