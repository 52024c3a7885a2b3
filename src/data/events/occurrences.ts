import { addDays, instantAt, localDay, utcDay } from '../../core/time/time';

export interface RecurringEvent {
  event_date?: string | null;
  next_occurrence?: string | null;
  is_recurring?: boolean | null;
  /** "daily", "weekly", "monthly", "annually" or "custom". */
  recurrence_type?: string | null;
  recurrence_interval?: number | null;
  /** Days of a custom schedule. */
  recurrence_dates?: string[] | null;
  recurrence_end_date?: string | null;
}

export type EventOccurrence<E> = E & { occurrence_date: string };

const MAX_OCCURRENCES = 501;

/** Returns the same day some months later, or the last day of a shorter month. */
function addMonths(day: string, months: number): string {
  const [year, month, date] = day.slice(0, 10).split('-').map(Number);
  const last = new Date(Date.UTC(year, month + months, 0)).getUTCDate();
  return utcDay(Date.UTC(year, month - 1 + months, Math.min(date, last)));
}

/**
 * Returns the n-th date of a schedule, starting at 0. Always counts from the first date, so that 31 January
 * leads to 31 March and not to the 28th.
 */
function nthDate(event: RecurringEvent, first: string, n: number): string {
  const interval = Math.max(1, event.recurrence_interval || 1);
  switch (event.recurrence_type) {
    case 'weekly':
      return addDays(first, 7 * interval * n);
    case 'monthly':
      return addMonths(first, interval * n);
    case 'annually':
      return addMonths(first, 12 * n);
    default:
      return addDays(first, interval * n);
  }
}

const nextCustomDate = (dates: string[], today: string): string | null => {
  const sorted = [...dates].sort();
  return sorted.find((date) => date >= today) ?? sorted.at(-1) ?? null;
};

const INTERVAL_TYPES = ['daily', 'weekly', 'monthly', 'annually'];

/**
 * Returns the next date, "YYYY-MM-DD". After the end of the schedule, returns null, or the last date of a
 * custom schedule.
 */
export function computeNextOccurrence(event: RecurringEvent, now: Date | string | number) {
  const today = localDay(now);
  if (event.recurrence_type === 'custom') return nextCustomDate(event.recurrence_dates ?? [], today);
  const first = event.event_date || today;
  if (!instantAt(first)) return null;
  let date = first;
  if (INTERVAL_TYPES.includes(event.recurrence_type ?? ''))
    for (let n = 1; date < today; n++) date = nthDate(event, first, n);
  return event.recurrence_end_date && date > event.recurrence_end_date ? null : date;
}

/** Returns one copy of the event for each date within the range, both days included. */
export function generateOccurrences<E extends RecurringEvent>(
  event: E,
  from: Date | string,
  to: Date | string,
): EventOccurrence<E>[] {
  const [first, last] = [localDay(from), localDay(to)];
  const isWithin = (date: string | null | undefined): date is string =>
    !!date && date >= first && date <= last;
  const occurrenceOn = (occurrence_date: string) => ({ ...event, occurrence_date });
  if (!event.is_recurring)
    return [event.event_date || event.next_occurrence].filter(isWithin).map(occurrenceOn);
  if (event.recurrence_type === 'custom')
    return (event.recurrence_dates ?? []).filter(isWithin).map(occurrenceOn);

  const start = event.event_date || first;
  if (!instantAt(start)) return [];
  const end =
    event.recurrence_end_date && event.recurrence_end_date < last ? event.recurrence_end_date : last;
  const dates: string[] = [];
  for (
    let n = 0, date = start;
    date <= end && dates.length < MAX_OCCURRENCES;
    date = nthDate(event, start, ++n)
  )
    if (date >= first) dates.push(date);
  return dates.map(occurrenceOn);
}
