import type { AgeLimitedCount } from '../data/events/feeds/ageLimited';

/** Returns what the feed says of coming events that an unknown age hides; null when there are none. */
export function hiddenEventsText(hidden: AgeLimitedCount | undefined, isNear: boolean): string | null {
  if (!hidden) return null;
  const isOne = hidden.total === 1;
  const count = isOne ? '1 event' : `${hidden.total} events`;
  const when = hidden.is_tonight ? 'tonight' : 'this week';
  const limit = hidden.is_adult ? `${isOne ? 'is' : 'are'} 18+` : `${isOne ? 'has' : 'have'} an age limit`;
  return [count, isNear && 'near you', when, limit].filter(Boolean).join(' ');
}
