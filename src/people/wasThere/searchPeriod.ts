import { shortDate } from '../../core/time/dates';
import { addDays, formatTimeOfDay, HOUR_MS, localDay } from '../../core/time/time';

/** Period selected by the user. A null limit follows the current time. */
export interface SelectedPeriod {
  from: number | null;
  to: number | null;
}

export interface SearchPeriod {
  from: number;
  to: number;
}

const DEFAULT_PERIOD_MS = 2 * HOUR_MS;
/** Longer periods would reveal where people spend their days. */
const MAX_PERIOD_MS = 48 * HOUR_MS;
/** Older searches would reveal a person's history. */
const MAX_DAYS_BACK = 30;

export const resolvePeriod = ({ from, to }: SelectedPeriod, now: number): SearchPeriod => ({
  from: from ?? now - DEFAULT_PERIOD_MS,
  to: to ?? now,
});

/** Returns the period with the earlier time first. */
export const sortPeriod = ({ from, to }: SearchPeriod): SearchPeriod => ({
  from: Math.min(from, to),
  to: Math.max(from, to),
});

export const earliestSearchDay = (today: string) => addDays(today, -MAX_DAYS_BACK);

/** Returns the problem of the selected period, or null. */
export function findPeriodProblem(period: SearchPeriod, today: string) {
  const { from, to } = sortPeriod(period);
  if (localDay(from) < earliestSearchDay(today))
    return `People are found within the last ${MAX_DAYS_BACK} days. Choose a later day.`;
  if (to - from > MAX_PERIOD_MS) return 'People are found within 48 hours at most. Bring From and To closer.';
  return null;
}

/**
 * Maximum duration of an event: the user's own check-in may be this long before or after the searched period.
 */
const MAX_EVENT_MS = 12 * HOUR_MS;

/** Returns whether the user attended an event in the period or, if no period is given, any event. */
export const hasVisitInPeriod = (nights: readonly number[] = [], span?: SearchPeriod) =>
  nights.some((at) => !span || (at > span.from - MAX_EVENT_MS && at < span.to + MAX_EVENT_MS));

export const dayLabelOf = (moment: number) => shortDate(localDay(moment), { weekday: true });

/** Returns "12 Dec 21:00". */
export const dayAndTimeText = (moment: number) => `${shortDate(localDay(moment))} ${formatTimeOfDay(moment)}`;
