import { toLocalClock } from '../../core/time/time';
import type { PastTouchDown } from '../../data/progress/pastTouchDowns';

export interface CountedName {
  name: string;
  count: number;
}

/** Returns the non-null entries; an empty array for invalid input. */
export const withoutMissing = <T>(entries: readonly (T | null | undefined)[] | null | undefined): T[] =>
  Array.isArray(entries) ? entries.filter((entry) => entry !== null && entry !== undefined) : [];

/** Returns the time in milliseconds; null if it is missing or invalid. */
export function toTimestamp(moment: PastTouchDown['checked_in_at']): number | null {
  const at = typeof moment === 'number' ? moment : Date.parse(moment || '');
  return Number.isFinite(at) ? at : null;
}

/** Returns the calendar day in the time zone of the events. */
export function eventDayOf(at: number) {
  const clock = toLocalClock(at);
  return { year: clock.getUTCFullYear(), month: clock.getUTCMonth(), day: clock.getUTCDate() };
}

export function countNames(names: readonly (string | null | undefined)[]): Map<string, number> {
  const counts = new Map<string, number>();
  for (const name of names) if (name) counts.set(name, (counts.get(name) ?? 0) + 1);
  return counts;
}
