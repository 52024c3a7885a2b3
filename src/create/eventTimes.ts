import { longDate, shortDate, weekdayName } from '../core/time/dates';
import { addDays, DAY_MS, formatClock, instantAt } from '../core/time/time';
import type { PostForm, SlotValues } from './postForm';

const DAY_MINUTES = 24 * 60;
/** Before this hour, the previous night continues. */
export const NIGHT_END_HOUR = 6;

type TimeFields = Pick<
  PostForm,
  'pickedHour' | 'pickedMinute' | 'timeSet' | 'endHour' | 'endMinute' | 'endTimeSet'
>;
type DateTimeValues = TimeFields & Pick<PostForm, 'pickedDate' | 'endDate'>;

/**
 * Moves the end time with the start, so that a night keeps its length. Events of several days keep their end
 * time.
 */
export function changeStartTime(
  form: TimeFields,
  pickedHour: number,
  pickedMinute: number,
  days: number,
): Partial<TimeFields> {
  const start = { pickedHour, pickedMinute, timeSet: true };
  if (days > 1 || !form.timeSet || !form.endTimeSet || form.endHour === null) return start;
  const movedMinutes = (pickedHour - form.pickedHour) * 60 + pickedMinute - form.pickedMinute;
  const end = (form.endHour * 60 + (form.endMinute ?? 0) + movedMinutes + DAY_MINUTES) % DAY_MINUTES;
  return { ...start, endHour: Math.floor(end / 60), endMinute: end % 60 };
}

/**
 * Returns a message if an end time has no start time: pages would hide it, and the event would continue until
 * the next day.
 */
export const missingStartProblem = ({ timeSet, endTimeSet }: Pick<TimeFields, 'timeSet' | 'endTimeSet'>) =>
  endTimeSet && !timeSet ? 'When does it begin? Pick a start time too.' : null;

/** Returns the number of days an event lasts. */
export function countDays(first: string | null, last: string | null) {
  const [start, end] = [first && instantAt(first), last && instantAt(last)];
  return start && end ? Math.max(1, Math.round((end.getTime() - start.getTime()) / DAY_MS) + 1) : 1;
}

/** Warns if an event of several days ends at 2:00 of its last day: most hosts mean the night after. */
export function morningEndWarning({ pickedDate, endDate, endTimeSet, endHour, endMinute }: DateTimeValues) {
  const isMorning = endTimeSet && endHour !== null && endHour < NIGHT_END_HOUR;
  if (!isMorning || !endDate || countDays(pickedDate, endDate) < 2) return null;
  const [last, next] = [endDate, addDays(endDate, 1)].map(weekdayName);
  return `Ends ${last} morning at ${formatClock(endHour, endMinute)}. If ${last} night belongs to it, pick ${next}.`;
}

const MAX_NIGHT_MINUTES = 14 * 60;

/**
 * Warns if an event ends on the next day, after 14 hours or more: hosts enter "20:00 to 12:00" for midnight,
 * or leave start and end equal.
 */
export function nextDayEndWarning({ pickedDate, endDate, ...form }: DateTimeValues) {
  if (!pickedDate || !form.timeSet || !form.endTimeSet || form.endHour === null) return null;
  const start = form.pickedHour * 60 + form.pickedMinute;
  const end = form.endHour * 60 + (form.endMinute ?? 0);
  const isTooLong = end <= start && end + DAY_MINUTES - start >= MAX_NIGHT_MINUTES;
  if (!isTooLong || countDays(pickedDate, endDate) > 1) return null;
  const next = weekdayName(addDays(pickedDate, 1));
  return `Ends on ${next} at ${formatClock(form.endHour, form.endMinute)}.${form.endHour === 12 ? ' Midnight is 00:00.' : ''}`;
}

/** Until this hour, people use the previous day's name for the night. */
const LATE_NIGHT_END_HOUR = 4;

/**
 * Warns about a start after midnight: an after-party on the 31st at 0:30 is over before the party of the 31st
 * begins.
 */
export function nightStartWarning(day: string | null, hour: number, hasTime: boolean) {
  if (!day || !hasTime || hour >= LATE_NIGHT_END_HOUR) return null;
  const [previousWeekday, weekday] = [addDays(day, -1), day].map(weekdayName);
  return `That is the night from ${previousWeekday} to ${weekday}. If you mean ${weekday} night, pick ${longDate(addDays(day, 1))}.`;
}

/** Returns the slot's day, limited to the last day in case the event became shorter. */
export const slotDayOf = ({ day = 1 }: Pick<SlotValues, 'day'>, days: number) => Math.min(day, days);

/** Returns e.g. "Fri, 13 Nov 2026 18:00 – Sun, 15 Nov 2026 23:00". */
export function dateTimeRangeText(form: DateTimeValues) {
  const { pickedDate, endDate } = form;
  const day = (date: string | null) => shortDate(date, { weekday: true, year: true });
  const start = [day(pickedDate), form.timeSet && formatClock(form.pickedHour, form.pickedMinute)];
  const end = [
    countDays(pickedDate, endDate) > 1 && day(endDate),
    form.endTimeSet && form.endHour !== null && formatClock(form.endHour, form.endMinute),
  ];
  return [start, end]
    .map((parts) => parts.filter(Boolean).join(' '))
    .filter(Boolean)
    .join(' – ');
}
