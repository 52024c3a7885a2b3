import { shortDate } from '../../../core/time/dates';
import { fromDeviceDate } from '../../../core/time/time';

/** Made once: a list asks for many. */
const timeFormat = new Intl.DateTimeFormat(undefined, { hour: '2-digit', minute: '2-digit' });

const parseDate = (timestamp: string | null | undefined) => {
  const date = new Date(timestamp ?? Number.NaN);
  return Number.isNaN(date.getTime()) ? null : date;
};

/** The calendar day of a message where its reader is; empty without a time. */
export const localDayOf = (timestamp: string | null | undefined) => {
  const date = parseDate(timestamp);
  return date ? fromDeviceDate(date) : '';
};

/** "Today", "Yesterday", "14 Mar" */
export function fmtDate(timestamp: string | null | undefined, now: Date): string {
  const date = parseDate(timestamp);
  if (!date) return '';
  const day = fromDeviceDate(date);
  if (day === fromDeviceDate(now)) return 'Today';
  const before = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  return day === fromDeviceDate(before) ? 'Yesterday' : shortDate(day);
}

/** "18:33" */
export function fmtTime(timestamp: string | null | undefined): string {
  const date = parseDate(timestamp);
  return date ? timeFormat.format(date) : '';
}
