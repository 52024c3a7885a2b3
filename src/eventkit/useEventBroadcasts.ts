import { useEffect, useEffectEvent } from 'react';
import {
  type EventBroadcastListener,
  type EventBroadcastType,
  watchEventBroadcasts,
} from '../data/events/eventBroadcasts';

/**
 * Subscribes to one type of broadcasts of an event. `take` applies the payload and returns whether that was
 * enough. If not, or if broadcasts were missed, `read` is called within `patience` milliseconds.
 */
export function useEventBroadcasts<K extends EventBroadcastType>(
  eventId: string,
  kind: K,
  read: () => void,
  take: EventBroadcastListener<K>['take'] = () => false,
  patience = () => 0,
) {
  const onRead = useEffectEvent(read);
  const onTold = useEffectEvent(take);
  const onAsked = useEffectEvent(patience);
  useEffect(
    () =>
      watchEventBroadcasts(eventId, {
        kind,
        read: () => onRead(),
        take: (payload, isNext) => onTold(payload, isNext),
        patience: () => onAsked(),
      }),
    [eventId, kind],
  );
}
