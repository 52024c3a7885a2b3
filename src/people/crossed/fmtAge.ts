import { timeAgo } from '../../core/time/ago';
import { DAY_MS } from '../../core/time/time';

const MONTH_MS = 30 * DAY_MS;

/** Returns the age like `timeAgo`, but in months from 30 days on. */
export function fmtAge(moment: string | null | undefined, now: number) {
  const months = Math.floor((now - Date.parse(moment ?? '')) / MONTH_MS);
  return months > 0 ? `${months}mo ago` : timeAgo(moment, now);
}
