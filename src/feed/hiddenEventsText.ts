import type { AgeLimitedCount } from '../data/events/feeds/ageLimited';

/**
 * Returns a text about upcoming events that are hidden because the user's age is unknown, or null if there
 * are none.
 */
export function hiddenEventsText(hidden: AgeLimitedCount | undefined, isNear: boolean): string | null {
  if (!hidden) return null;
  const isOne = hidden.total === 1;
  const count = isOne ? '1 event' : `${hidden.total} events`;
  const when = hidden.is_tonight ? 'tonight' : 'this week';
  const limit = hidden.is_adult ? `${isOne ? 'is' : 'are'} 18+` : `${isOne ? 'has' : 'have'} an age limit`;
  return [count, isNear && 'near you', when, limit].filter(Boolean).join(' ');
}
