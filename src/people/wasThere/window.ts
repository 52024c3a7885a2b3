import { clockText, dayText, HOUR, localDay } from '../../core/time/time';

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

/** "Fri 12 Dec" */
export const dayOf = (moment: number) =>
  dayText(localDay(moment), { weekday: 'short', day: 'numeric', month: 'short' }).replace(',', '');

/** "12 Dec 21:00" */
export const momentOf = (moment: number) =>
  `${dayText(localDay(moment), { day: 'numeric', month: 'short' })} ${clockText(moment)}`;
