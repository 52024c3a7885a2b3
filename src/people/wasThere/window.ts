import { shortDate } from '../../core/time/dates';
import { clockText, HOUR, localDay } from '../../core/time/time';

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
export const LONGEST = 48 * HOUR;

export const endsAt = ({ from, to }: Ends, now: number): Span => ({
  from: from ?? now - USUAL,
  to: to ?? now,
});

/** The earlier end first, whichever field it stands in. */
export const spanOf = ({ from, to }: Span): Span => ({ from: Math.min(from, to), to: Math.max(from, to) });

export const isTooLong = ({ from, to }: Span) => Math.abs(to - from) > LONGEST;

export const dayOf = (moment: number) => shortDate(localDay(moment), { weekday: true });

/** "12 Dec 21:00" */
export const momentOf = (moment: number) => `${shortDate(localDay(moment))} ${clockText(moment)}`;
