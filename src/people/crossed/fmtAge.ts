import { timeAgo } from '../../core/time/ago';
import { DAY } from '../../core/time/time';

const MONTH = 30 * DAY;

/** As `timeAgo`, and months for what is long past. */
export function fmtAge(moment: string | null | undefined, now: number) {
  const months = Math.floor((now - Date.parse(moment ?? '')) / MONTH);
  return months > 0 ? `${months}mo ago` : timeAgo(moment, now);
}
