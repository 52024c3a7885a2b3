import { instantAt, weekdayOf } from './time';

/*
 * Every day the app writes, as South Africa does. By hand: the first card would wait for a browser to load its
 * calendars, and each kind of phone writes its own.
 */

export const MONTHS = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
];
export const WEEKDAYS = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];

interface DateParts {
  /** Where somebody plans by it. */
  weekday?: boolean;
  /** Where another year could be meant. */
  year?: boolean;
}

type Day = string | null | undefined;

function datePartsOf(day: Day) {
  if (!day || !instantAt(day)) return null;
  const [year, month, date] = day.trim().slice(0, 10).split('-');
  return { year, month: MONTHS[Number(month) - 1], date, weekday: WEEKDAYS[weekdayOf(day)] };
}

/** "Saturday"; empty for what is no day. */
export const weekdayName = (day: Day) => datePartsOf(day)?.weekday ?? '';

/** For cards, rows and chips: "03 Jan", "Sat, 03 Jan", "03 Jan 2026"; empty for what is no day. */
export function shortDate(day: Day, { weekday = false, year = false }: DateParts = {}) {
  const parts = datePartsOf(day);
  if (!parts) return '';
  const month = parts.month === 'September' ? 'Sept' : parts.month.slice(0, 3);
  const date = `${parts.date} ${month}${year ? ` ${parts.year}` : ''}`;
  return weekday ? `${parts.weekday.slice(0, 3)}, ${date}` : date;
}

/** Where somebody decides or holds a ticket, and for ears: "Saturday, 3 January", and the year when asked for. */
export function longDate(day: Day, { year = false }: Pick<DateParts, 'year'> = {}) {
  const parts = datePartsOf(day);
  return parts ? `${parts.weekday}, ${Number(parts.date)} ${parts.month}${year ? ` ${parts.year}` : ''}` : '';
}
