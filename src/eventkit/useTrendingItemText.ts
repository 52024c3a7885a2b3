import type { TrendingItem } from '../data/ranking/trendingList';
import { useStoredEvent } from './eventStore';

/**
 * Returns the title and the current number of people going. The trending list itself may be a few minutes
 * old.
 */
export function useTrendingItemText({ event_id, title, description, going, rsvp_count }: TrendingItem) {
  const event = useStoredEvent(event_id);
  return {
    name: event?.title || title || description || 'Trending Yolv',
    going: event?.going ?? going ?? rsvp_count ?? 0,
  };
}
