import { useEffect, useEffectEvent } from 'react';
import {
  type EventBroadcastListener,
  type EventBroadcastType,
  watchEventBroadcasts,
} from '../data/events/eventBroadcasts';

/**
 * Hears whatever changes of this kind at the event, whoever changed it. `take` takes over what was told, and answers
 * whether that was enough; else, and when something went by unheard, `read` reads anew, within `patience` milliseconds.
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
