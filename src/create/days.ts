import { longDate, shortDate, weekdayName } from '../core/time/dates';
import { addDays, clock, DAY, dateAt } from '../core/time/time';
import type { PostForm, Slot } from './form';

const DAY_MINUTES = 24 * 60;
/** Before this hour the night of the day before goes on. */
export const MORNING = 6;

type Hours = Pick<
  PostForm,
  'pickedHour' | 'pickedMinute' | 'timeSet' | 'endHour' | 'endMinute' | 'endTimeSet'
>;
type When = Hours & Pick<PostForm, 'pickedDate' | 'endDate'>;

/** Another start takes the end along, so that a night keeps its length; what lasts several days ends when it did. */
export function startingAt(
  form: Hours,
  pickedHour: number,
  pickedMinute: number,
  days: number,
): Partial<Hours> {
  const start = { pickedHour, pickedMinute, timeSet: true };
  if (days > 1 || !form.timeSet || !form.endTimeSet || form.endHour === null) return start;
  const moved = (pickedHour - form.pickedHour) * 60 + pickedMinute - form.pickedMinute;
  const end = (form.endHour * 60 + (form.endMinute ?? 0) + moved + DAY_MINUTES) % DAY_MINUTES;
  return { ...start, endHour: Math.floor(end / 60), endMinute: end % 60 };
}

/** No page shows an end alone, and a market until five would go on until the next day's. */
export const endAlone = ({ timeSet, endTimeSet }: Pick<Hours, 'timeSet' | 'endTimeSet'>) =>
  endTimeSet && !timeSet ? 'When does it begin? Pick a start time too.' : null;

/** How many days an event lasts. */
export function dayCount(first: string | null, last: string | null) {
  const [start, end] = [first && dateAt(first), last && dateAt(last)];
  return start && end ? Math.max(1, Math.round((end.getTime() - start.getTime()) / DAY) + 1) : 1;
}

/** Several days that end at two do so before their last day has begun, and many mean the night after it. */
export function morningEnd({ pickedDate, endDate, endTimeSet, endHour, endMinute }: When) {
  const isMorning = endTimeSet && endHour !== null && endHour < MORNING;
  if (!isMorning || !endDate || dayCount(pickedDate, endDate) < 2) return null;
  const [last, next] = [endDate, addDays(endDate, 1)].map(weekdayName);
  return `Ends ${last} morning at ${clock(endHour, endMinute)}. If ${last} night belongs to it, pick ${next}.`;
}

const LONG_NIGHT = 14 * 60;

/** "20:00 to 12:00" is the next noon, and an end that was not turned on from the start a day later. */
export function lateEnd({ pickedDate, endDate, ...form }: When) {
  if (!pickedDate || !form.timeSet || !form.endTimeSet || form.endHour === null) return null;
  const start = form.pickedHour * 60 + form.pickedMinute;
  const end = form.endHour * 60 + (form.endMinute ?? 0);
  const isLong = end <= start && end + DAY_MINUTES - start >= LONG_NIGHT;
  if (!isLong || dayCount(pickedDate, endDate) > 1) return null;
  const next = weekdayName(addDays(pickedDate, 1));
  return `Ends on ${next} at ${clock(form.endHour, form.endMinute)}.${form.endHour === 12 ? ' Midnight is 00:00.' : ''}`;
}

/** Until this hour people are still out, and call it the night of the day before. */
const STILL_OUT = 4;

/** An after-party on the 31st at half past midnight is over before the 31st's party begins: many mean the night after it. */
export function nightStart(day: string | null, hour: number, isSet: boolean) {
  if (!day || !isSet || hour >= STILL_OUT) return null;
  const [before, on] = [addDays(day, -1), day].map(weekdayName);
  return `That is the night from ${before} to ${on}. If you mean ${on} night, pick ${longDate(addDays(day, 1))}.`;
}

/** An act's day; the last one, for what was planned before the event became shorter. */
export const actDay = ({ day = 1 }: Pick<Slot, 'day'>, days: number) => Math.min(day, days);

/** From when to when: "Fri, 13 Nov 2026 18:00 – Sun, 15 Nov 2026 23:00" */
export function whenText(form: When) {
  const { pickedDate, endDate } = form;
  const day = (date: string | null) => shortDate(date, { weekday: true, year: true });
  const start = [day(pickedDate), form.timeSet && clock(form.pickedHour, form.pickedMinute)];
  const end = [
    dayCount(pickedDate, endDate) > 1 && day(endDate),
    form.endTimeSet && form.endHour !== null && clock(form.endHour, form.endMinute),
  ];
  return [start, end]
    .map((parts) => parts.filter(Boolean).join(' '))
    .filter(Boolean)
    .join(' – ');
}
