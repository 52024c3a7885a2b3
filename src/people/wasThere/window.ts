import { shortDate } from '../../core/time/dates';
import { addDays, clockText, HOUR, localDay } from '../../core/time/time';

/** An end that was not chosen moves with the clock. */
export interface Ends {
  from: number | null;
  to: number | null;
}

export interface Span {
  from: number;
  to: number;
}

const USUAL = 2 * HOUR;
/** Longer ones would tell where people spend their days. */
const LONGEST = 48 * HOUR;
/** Older ones, one after the other, would tell somebody's whole past. */
const DAYS_BACK = 30;

export const endsAt = ({ from, to }: Ends, now: number): Span => ({
  from: from ?? now - USUAL,
  to: to ?? now,
});

/** The earlier end first, whichever field it stands in. */
export const spanOf = ({ from, to }: Span): Span => ({ from: Math.min(from, to), to: Math.max(from, to) });

/** The first day on which people are found. */
export const firstDay = (today: string) => addDays(today, -DAYS_BACK);

/** Why nobody can be found within these ends; null when somebody can. */
export function faultOf(ends: Span, today: string) {
  const { from, to } = spanOf(ends);
  if (localDay(from) < firstDay(today))
    return `People are found within the last ${DAYS_BACK} days. Choose a later day.`;
  if (to - from > LONGEST) return 'People are found within 48 hours at most. Bring From and To closer.';
  return null;
}

/** One event can last this long around a search. */
const NIGHT = 12 * HOUR;

/** Whether the user was at an event during the span, or at all if there is none. */
export const wasOut = (nights: readonly number[] = [], span?: Span) =>
  nights.some((at) => !span || (at > span.from - NIGHT && at < span.to + NIGHT));

export const dayOf = (moment: number) => shortDate(localDay(moment), { weekday: true });

/** "12 Dec 21:00" */
export const dayTimeOf = (moment: number) => `${shortDate(localDay(moment))} ${clockText(moment)}`;
