import { DAY_MS, localDay, utcDay } from '../../core/time/time';

/** Month and day of a stored birth date; null for what is none. */
function monthAndDay(birthDate: string | null | undefined) {
  const [, month, day] = /^\d{4}-(\d\d)-(\d\d)/.exec(String(birthDate ?? '')) ?? [];
  return month ? ([Number(month), Number(day)] as const) : null;
}

/** Who was born on the 29th of February has a birthday in leap years alone. */
export const isBirthdayToday = (birthDate: string | null | undefined, now: Date) =>
  !!monthAndDay(birthDate) && String(birthDate).slice(5, 10) === localDay(now).slice(5);

/** Whole days until the next birthday, 0 when it is today; in other years the 29th of February is the 1st of March. */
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

/** One of the next days; not today. */
export function isBirthdayWithin(birthDate: string | null | undefined, days = 7, now: Date) {
  const left = daysUntilBirthday(birthDate, now);
  return left !== null && left > 0 && left <= days;
}
