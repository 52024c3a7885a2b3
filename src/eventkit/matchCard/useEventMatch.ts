import { useNow } from '../../core/hooks/useMinute';
import type { Event } from '../../data/records';
import { type MatchCard, visibleMatchOf } from './parseMatchCard';

/** Returns the event's match in its current state, or null if it has none. */
export function useEventMatch(event: Event) {
  // `useNow` compares values with `Object.is`, so return a string.
  const text = useNow((now) => JSON.stringify(visibleMatchOf(event, now)));
  return JSON.parse(text) as MatchCard | null;
}
