import { shortDate } from '../../../core/time/dates';
import { calendarDay } from '../../../core/time/time';

/** Made once: a list asks for many. */
const clock = new Intl.DateTimeFormat(undefined, { hour: '2-digit', minute: '2-digit' });

const dateOf = (timestamp: string | null | undefined) => {
  const date = new Date(timestamp ?? Number.NaN);
  return Number.isNaN(date.getTime()) ? null : date;
};

/** The calendar day of a message where its reader is; empty without a time. */
export const dayOf = (timestamp: string | null | undefined) => {
  const date = dateOf(timestamp);
  return date ? calendarDay(date) : '';
};

/** "Today", "Yesterday", "14 Mar" */
export function fmtDate(timestamp: string | null | undefined, now: Date): string {
  const date = dateOf(timestamp);
  if (!date) return '';
  const asked = calendarDay(date);
  if (asked === calendarDay(now)) return 'Today';
  const before = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  return asked === calendarDay(before) ? 'Yesterday' : shortDate(asked);
}

/** "18:33" */
export function fmtTime(timestamp: string | null | undefined): string {
  const date = dateOf(timestamp);
  return date ? clock.format(date) : '';
}
