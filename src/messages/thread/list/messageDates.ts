import { shortDate } from '../../../core/time/dates';
import { fromDeviceDate } from '../../../core/time/time';

/** Created once: constructing an `Intl.DateTimeFormat` per row is slow. */
const timeFormat = new Intl.DateTimeFormat(undefined, { hour: '2-digit', minute: '2-digit' });

const parseDate = (timestamp: string | null | undefined) => {
  const date = new Date(timestamp ?? Number.NaN);
  return Number.isNaN(date.getTime()) ? null : date;
};

/** Returns the message's calendar day in the reader's time zone; empty without a time. */
export const localDayOf = (timestamp: string | null | undefined) => {
  const date = parseDate(timestamp);
  return date ? fromDeviceDate(date) : '';
};

/** Returns "Today", "Yesterday" or "14 Mar". */
export function fmtDate(timestamp: string | null | undefined, now: Date): string {
  const date = parseDate(timestamp);
  if (!date) return '';
  const day = fromDeviceDate(date);
  if (day === fromDeviceDate(now)) return 'Today';
  const before = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  return day === fromDeviceDate(before) ? 'Yesterday' : shortDate(day);
}

/** Returns "18:33". */
export function fmtTime(timestamp: string | null | undefined): string {
  const date = parseDate(timestamp);
  return date ? timeFormat.format(date) : '';
}
