import { parseTimeToMinutes } from '../../data/events/feeds/playOrder';

/** Returns "20:00 – 21:30"; empty without a start. */
export const timeRangeText = (start: string | null, end: string | null) =>
  start ? (end ? `${start} – ${end}` : start) : '';

/** Returns a problem for invalid times such as "25:00". Text such as "late" is allowed. */
export const findTimeProblem = (...times: string[]) =>
  times.some((time) => /^\s*\d/.test(time) && parseTimeToMinutes(time) === null)
    ? 'Type a time of the day, such as 20:00.'
    : null;
