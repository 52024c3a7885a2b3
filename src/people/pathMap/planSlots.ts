/*
 * Lists the days for which plans can be suggested: weekends and public holidays after the current
 * day. The holidays in range become a lookup by date, then each coming day takes its label from
 * there or from its weekday, and days without a label are dropped.
 */
import { addDays, instantAt, localDay, weekdayOf } from '../../core/time/time';

export interface PlanSlot {
  /** "YYYY-MM-DD" */
  date: string;
  /** "Saturday", "Sunday" or the name of the holiday. */
  label: string;
}

/**
 * Holidays are known only for the dates listed here; beyond them, only weekend days are found. An
 * observed day is an entry of its own beside the actual date.
 */
const PUBLIC_HOLIDAYS = [
  ['2026-01-01', "New Year's Day"],
  ['2026-03-21', 'Human Rights Day'],
  ['2026-04-03', 'Good Friday'],
  ['2026-04-06', 'Family Day'],
  ['2026-04-27', 'Freedom Day'],
  ['2026-05-01', 'Workers’ Day'],
  ['2026-06-16', 'Youth Day'],
  ['2026-08-09', 'National Women’s Day'],
  ['2026-08-10', 'Women’s Day (observed)'],
  ['2026-09-24', 'Heritage Day'],
  ['2026-12-16', 'Day of Reconciliation'],
  ['2026-12-25', 'Christmas Day'],
  ['2026-12-26', 'Day of Goodwill'],
  ['2027-01-01', "New Year's Day"],
  ['2027-03-21', 'Human Rights Day'],
  ['2027-03-22', 'Human Rights Day (observed)'],
  ['2027-03-26', 'Good Friday'],
  ['2027-03-29', 'Family Day'],
  ['2027-04-27', 'Freedom Day'],
  ['2027-05-01', 'Workers’ Day'],
  ['2027-06-16', 'Youth Day'],
  ['2027-08-09', 'National Women’s Day'],
  ['2027-09-24', 'Heritage Day'],
  ['2027-12-16', 'Day of Reconciliation'],
  ['2027-12-25', 'Christmas Day'],
  ['2027-12-27', 'Day of Goodwill (observed)'],
] as const;

/**
 * Other weekdays have no entry, and their undefined label removes them from the slots.
 */
const WEEKEND_LABELS: Record<number, string> = { 0: 'Sunday', 6: 'Saturday' };

/** Returns the public holidays between two times, both included. */
export const holidaysBetween = (from: Date, to: Date): PlanSlot[] =>
  PUBLIC_HOLIDAYS.map(([date, label]) => ({ date, label })).filter(({ date }) => {
    const start = instantAt(date)!;
    return start >= from && start <= to;
  });

/** Returns the weekend days and holidays of the next weeks, without today. */
export function getPlanSlots(weeks = 5, now: Date): PlanSlot[] {
  const today = localDay(now);
  // The range includes a holiday today, but that entry is never looked up because the days start
  // tomorrow.
  const holidays = holidaysBetween(instantAt(today)!, instantAt(addDays(today, 7 * weeks))!);
  const labels = new Map(holidays.map(({ date, label }) => [date, label]));
  return Array.from({ length: 7 * weeks }, (_, index) => addDays(today, index + 1)).flatMap((date) => {
    // The holiday comes first: Saturday 2026-12-26 is labelled "Day of Goodwill".
    const label = labels.get(date) ?? WEEKEND_LABELS[weekdayOf(date)];
    return label ? [{ date, label }] : [];
  });
}
