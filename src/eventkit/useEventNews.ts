import { useEffect, useEffectEvent } from 'react';
import { type NewsKind, watchEventNews } from '../data/events/eventNews';

/** Reads anew whenever something of this kind has changed at the event, whoever changed it. */
export function useEventNews(eventId: string, kind: NewsKind, read: () => void) {
  const onNews = useEffectEvent(read);
  useEffect(() => watchEventNews(eventId, { kind, read: () => onNews() }), [eventId, kind]);
}
