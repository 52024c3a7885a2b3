import { addDays, localDay, weekdayOf } from '../../core/time/time';

export const DATE_FILTER_OPTIONS = [
  { value: 'any', label: 'Any time' },
  { value: 'today', label: 'Today' },
  { value: 'weekend', label: 'Weekend' },
  { value: 'week', label: 'This week' },
  { value: 'month', label: 'This month' },
  { value: 'year', label: 'This Year' },
] as const;

export type DateFilterValue = (typeof DATE_FILTER_OPTIONS)[number]['value'];

/** Local dates ("YYYY-MM-DD"), both inclusive. */
export interface DateRange {
  from: string;
  to: string;
}

const lastDayOfMonth = (day: string) => {
  const next = addDays(`${day.slice(0, 8)}28`, 4);
  return addDays(next, -Number(next.slice(8)));
};

/** Returns the dates for a date filter relative to today, or null if it doesn't limit them. */
export function dateFilterToRange(value: string | null | undefined, now: Date): DateRange | null {
  const today = localDay(now);
  const year = today.slice(0, 4);
  switch (value) {
    case 'today':
      return { from: today, to: today };
    case 'weekend': {
      // On Sundays, this returns the next weekend.
      const saturday = addDays(today, 6 - weekdayOf(today));
      return { from: saturday, to: addDays(saturday, 1) };
    }
    case 'week':
      return { from: today, to: addDays(today, 7) };
    case 'month':
      return { from: `${today.slice(0, 8)}01`, to: lastDayOfMonth(today) };
    case 'year':
      return { from: `${year}-01-01`, to: `${year}-12-31` };
    default:
      return null;
  }
}
