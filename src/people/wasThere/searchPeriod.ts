import { shortDate } from '../../core/time/dates';
import { addDays, formatTimeOfDay, HOUR_MS, localDay } from '../../core/time/time';

/** An end that was not chosen moves with the clock. */
export interface SelectedPeriod {
  from: number | null;
  to: number | null;
}

export interface SearchPeriod {
  from: number;
  to: number;
}

const DEFAULT_PERIOD_MS = 2 * HOUR_MS;
/** Longer ones would tell where people spend their days. */
const MAX_PERIOD_MS = 48 * HOUR_MS;
/** Older ones, one after the other, would tell somebody's whole past. */
const MAX_DAYS_BACK = 30;

export const resolvePeriod = ({ from, to }: SelectedPeriod, now: number): SearchPeriod => ({
  from: from ?? now - DEFAULT_PERIOD_MS,
  to: to ?? now,
});

/** The earlier end first, whichever field it stands in. */
export const sortPeriod = ({ from, to }: SearchPeriod): SearchPeriod => ({
  from: Math.min(from, to),
  to: Math.max(from, to),
});

/** The first day on which people are found. */
export const earliestSearchDay = (today: string) => addDays(today, -MAX_DAYS_BACK);

/** Why nobody can be found within these ends; null when somebody can. */
export function findPeriodProblem(period: SearchPeriod, today: string) {
  const { from, to } = sortPeriod(period);
  if (localDay(from) < earliestSearchDay(today))
    return `People are found within the last ${MAX_DAYS_BACK} days. Choose a later day.`;
  if (to - from > MAX_PERIOD_MS) return 'People are found within 48 hours at most. Bring From and To closer.';
  return null;
}

/** One event can last this long around a search. */
const MAX_EVENT_MS = 12 * HOUR_MS;

/** Whether the user was at an event during the span, or at all if there is none. */
export const hasVisitInPeriod = (nights: readonly number[] = [], span?: SearchPeriod) =>
  nights.some((at) => !span || (at > span.from - MAX_EVENT_MS && at < span.to + MAX_EVENT_MS));

export const dayLabelOf = (moment: number) => shortDate(localDay(moment), { weekday: true });

/** "12 Dec 21:00" */
export const dayAndTimeText = (moment: number) => `${shortDate(localDay(moment))} ${formatTimeOfDay(moment)}`;
