import type { Event } from '../records';
import { sortByScore, trendScore } from './eventScore';
import type { TrendingItem } from './trendingList';

const pickHottest = (events: Event[], limit: number) =>
  sortByScore(events, (event) => trendScore(event)).slice(0, limit);

/** Creates the trending list from events, as a fallback if the backend returns none. */
export const toTrendingItems = (events: Event[], limit: number): TrendingItem[] =>
  pickHottest(events, limit).map((event, index) => ({
    event_id: event.id,
    title: event.title,
    description: event.description || event.title,
    image: event.media?.[0]?.url ?? null,
    rsvp_count: event.going || 0,
    vibe_count: event.vibe_count || 0,
    heat: Math.round(trendScore(event)),
    rank: index + 1,
  }));
