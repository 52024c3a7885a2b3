import { parseMinutes } from '../../data/events/feeds/playOrder';

/** "20:00 – 21:30"; nothing without a start. */
export const timeRangeText = (start: string | null, end: string | null) =>
  start ? (end ? `${start} – ${end}` : start) : '';

/** What is wrong with times as they were typed: "25:00" is none, while "late" says something. */
export const findTimeProblem = (...times: string[]) =>
  times.some((time) => /^\s*\d/.test(time) && parseMinutes(time) === null)
    ? 'Type a time of the day, such as 20:00.'
    : null;
