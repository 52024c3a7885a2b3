import { useNow } from '../../core/hooks/useMinute';
import type { Event } from '../../data/records';
import { type MatchCard, visibleMatchOf } from './parseMatchCard';

/** Returns the event's match as it stands now; null if it has none. */
export function useEventMatch(event: Event) {
  // `useNow` compares primitive values alone.
  const text = useNow((now) => JSON.stringify(visibleMatchOf(event, now)));
  return JSON.parse(text) as MatchCard | null;
}
