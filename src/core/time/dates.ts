import { instantAt, weekdayOf } from './time';

/* Formats dates by hand, as they are written in South Africa. `Intl` would delay the first card while a browser loads its calendars, and its formats differ between phones. */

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
  weekday?: boolean;
  /** Adds the year, for dates that may be in another one. */
  year?: boolean;
}

type Day = string | null | undefined;

function datePartsOf(day: Day) {
  if (!day || !instantAt(day)) return null;
  const [year, month, date] = day.trim().slice(0, 10).split('-');
  return { year, month: MONTHS[Number(month) - 1], date, weekday: WEEKDAYS[weekdayOf(day)] };
}

/** Returns "Saturday"; empty for an invalid date. */
export const weekdayName = (day: Day) => datePartsOf(day)?.weekday ?? '';

/** For cards, rows and chips: "03 Jan", "Sat, 03 Jan", "03 Jan 2026"; empty for an invalid date. */
export function shortDate(day: Day, { weekday = false, year = false }: DateParts = {}) {
  const parts = datePartsOf(day);
  if (!parts) return '';
  const month = parts.month === 'September' ? 'Sept' : parts.month.slice(0, 3);
  const date = `${parts.date} ${month}${year ? ` ${parts.year}` : ''}`;
  return weekday ? `${parts.weekday.slice(0, 3)}, ${date}` : date;
}

/** For event pages, tickets and screen readers: "Saturday, 3 January", optionally with the year. */
export function longDate(day: Day, { year = false }: Pick<DateParts, 'year'> = {}) {
  const parts = datePartsOf(day);
  return parts ? `${parts.weekday}, ${Number(parts.date)} ${parts.month}${year ? ` ${parts.year}` : ''}` : '';
}
