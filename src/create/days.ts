import { DAY, dayText, localMoment } from '../core/time/time';

/** "23 Dec 2026", and with the weekday "Wed, 23 Dec 2026". */
export const showDay = (day: string, weekday = false) =>
  dayText(day, { ...(weekday && { weekday: 'short' }), day: 'numeric', month: 'short', year: 'numeric' });

const two = (value: number | null) => String(value ?? 0).padStart(2, '0');

export const clock = (hour: number | null, minute: number | null) => `${two(hour)}:${two(minute)}`;

/** How many days an event lasts. */
export function dayCount(first: string | null, last: string | null) {
  const [start, end] = [first && localMoment(first), last && localMoment(last)];
  return start && end ? Math.max(1, Math.round((end.getTime() - start.getTime()) / DAY) + 1) : 1;
}
