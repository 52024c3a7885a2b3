import type { AgeLimitedCount } from '../data/events/feeds/ageLimited';

/**
 * Returns a text about upcoming events that are hidden because the user's age is unknown, or null if there
 * are none.
 */
export function hiddenEventsText(hidden: AgeLimitedCount | undefined, isNearby: boolean): string | null {
  if (!hidden) return null;
  const isSingular = hidden.total === 1;
  const count = isSingular ? '1 event' : `${hidden.total} events`;
  const period = hidden.is_tonight ? 'tonight' : 'this week';
  const limit = hidden.is_adult
    ? `${isSingular ? 'is' : 'are'} 18+`
    : `${isSingular ? 'has' : 'have'} an age limit`;
  return [count, isNearby && 'near you', period, limit].filter(Boolean).join(' ');
}
