import { toLocalClock } from '../../core/time/time';
import type { PastTouchDown } from '../../data/progress/pastTouchDowns';

export interface CountedName {
  name: string;
  count: number;
}

/** The entries there are, whatever was handed in. */
export const withoutMissing = <T>(entries: readonly (T | null | undefined)[] | null | undefined): T[] =>
  Array.isArray(entries) ? entries.filter((entry) => entry !== null && entry !== undefined) : [];

/** When a Touch Down was, in milliseconds; null for none or one that can't be read. */
export function parseTime(moment: PastTouchDown['checked_in_at']): number | null {
  const at = typeof moment === 'number' ? moment : Date.parse(moment || '');
  return Number.isFinite(at) ? at : null;
}

/** The calendar day of a moment where the events are. */
export function eventDayOf(at: number) {
  const clock = toLocalClock(at);
  return { year: clock.getUTCFullYear(), month: clock.getUTCMonth(), day: clock.getUTCDate() };
}

/** How often each name stands there. */
export function countNames(names: readonly (string | null | undefined)[]): Map<string, number> {
  const counts = new Map<string, number>();
  for (const name of names) if (name) counts.set(name, (counts.get(name) ?? 0) + 1);
  return counts;
}
