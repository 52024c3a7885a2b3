import type { TrendingItem } from '../data/ranking/trendingList';
import { useStoredEvent } from './eventStore';

/** What a trending event is called, and how many are going by now: the list itself is a few minutes old. */
export function useTrendingItemText({ event_id, title, description, going, rsvp_count }: TrendingItem) {
  const event = useStoredEvent(event_id);
  return {
    name: event?.title || title || description || 'Trending Yolv',
    going: event?.going ?? going ?? rsvp_count ?? 0,
  };
}
