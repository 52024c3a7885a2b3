import { useEffect, useEffectEvent } from 'react';
import { type EventNewsReader, type NewsKind, watchEventNews } from '../data/events/eventNews';

/**
 * Hears whatever changes of this kind at the event, whoever changed it. `take` takes over what was told, and answers
 * whether that was enough; else, and when something went by unheard, `read` reads anew, within `patience` milliseconds.
 */
export function useEventNews<K extends NewsKind>(
  eventId: string,
  kind: K,
  read: () => void,
  take: EventNewsReader<K>['take'] = () => false,
  patience = () => 0,
) {
  const onRead = useEffectEvent(read);
  const onTold = useEffectEvent(take);
  const onAsked = useEffectEvent(patience);
  useEffect(
    () =>
      watchEventNews(eventId, {
        kind,
        read: () => onRead(),
        take: (news, isNext) => onTold(news, isNext),
        patience: () => onAsked(),
      }),
    [eventId, kind],
  );
}
