export const WEEKDAY_LABELS = ['Su', 'Mo', 'Tu', 'We', 'Th', 'Fr', 'Sa'];

/** A calendar month; January is 0. */
export type CalendarMonth = { year: number; month: number };

export const monthOf = (date: Date): CalendarMonth => ({ year: date.getFullYear(), month: date.getMonth() });

export const addMonths = ({ year, month }: CalendarMonth, count: number): CalendarMonth =>
  monthOf(new Date(year, month + count, 1));

export const isSameDay = (a?: Date | null, b?: Date | null) =>
  !!a && !!b && a.toDateString() === b.toDateString();

export const startOfDay = (date: Date) => new Date(date.getFullYear(), date.getMonth(), date.getDate());

/** Returns the weeks of a month, starting on Sunday. Days of other months are null. */
export function monthWeeks({ year, month }: CalendarMonth): (Date | null)[][] {
  const before = new Date(year, month, 1).getDay();
  const days = new Date(year, month + 1, 0).getDate();
  return Array.from({ length: Math.ceil((before + days) / 7) }, (_, week) =>
    Array.from({ length: 7 }, (_, weekday) => {
      const day = week * 7 + weekday - before + 1;
      return day >= 1 && day <= days ? new Date(year, month, day) : null;
    }),
  );
}

/** Returns the date, or null if it is missing or invalid. */
export const validDateOrNull = (date?: Date | null) =>
  date instanceof Date && !Number.isNaN(date.getTime()) ? date : null;
