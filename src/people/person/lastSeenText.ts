import { timeAgo } from '../../core/time/ago';
import { shortDate } from '../../core/time/dates';
import { DAY_MS, localDay } from '../../core/time/time';

const WEEK_MS = 7 * DAY_MS;

/** "3h ago", "6d ago"; from a week on the day itself: "14 Mar", and the year once it is another. */
export function lastSeenText(moment: string, now: number) {
  if (!(now - Date.parse(moment) >= WEEK_MS)) return timeAgo(moment, now);
  const day = localDay(moment);
  return shortDate(day, { year: day.slice(0, 4) !== localDay(now).slice(0, 4) });
}
