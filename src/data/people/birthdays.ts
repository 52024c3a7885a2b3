import { DAY_MS, localDay, utcDay } from '../../core/time/time';

/** Returns the month and day of a birth date; null if it is invalid. */
function monthAndDay(birthDate: string | null | undefined) {
  const [, month, day] = /^\d{4}-(\d\d)-(\d\d)/.exec(String(birthDate ?? '')) ?? [];
  return month ? ([Number(month), Number(day)] as const) : null;
}

/** Returns whether today is the birthday. For 29 February this is true only in leap years. */
export const isBirthdayToday = (birthDate: string | null | undefined, now: Date) =>
  !!monthAndDay(birthDate) && String(birthDate).slice(5, 10) === localDay(now).slice(5);

/**
 * Returns the days until the next birthday, 0 on the day itself. Outside leap years, 29 February counts as 1
 * March.
 */
export function daysUntilBirthday(birthDate: string | null | undefined, now: Date): number | null {
  const born = monthAndDay(birthDate);
  if (!born) return null;
  const today = localDay(now);
  const year = Number(today.slice(0, 4));
  const [month, day] = born;
  const inYear = (targetYear: number) => utcDay(Date.UTC(targetYear, month - 1, day));
  const next = inYear(year) < today ? inYear(year + 1) : inYear(year);
  return Math.round((Date.parse(next) - Date.parse(today)) / DAY_MS);
}

/** Returns whether the birthday is within the next days, excluding today. */
export function isBirthdayWithin(birthDate: string | null | undefined, days = 7, now: Date) {
  const left = daysUntilBirthday(birthDate, now);
  return left !== null && left > 0 && left <= days;
}
