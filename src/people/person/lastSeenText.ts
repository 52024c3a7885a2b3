import { timeAgo } from '../../core/time/ago';
import { shortDate } from '../../core/time/dates';
import { DAY_MS, localDay } from '../../core/time/time';

const WEEK_MS = 7 * DAY_MS;

/** Returns "3h ago" or "6d ago"; after a week the date, with the year if it differs. */
export function lastSeenText(moment: string, now: number) {
  if (!(now - Date.parse(moment) >= WEEK_MS)) return timeAgo(moment, now);
  const day = localDay(moment);
  return shortDate(day, { year: day.slice(0, 4) !== localDay(now).slice(0, 4) });
}
