import { weekdayName } from '../../core/time/dates';
import { formatTimeOfDay, localDay, toLocalClock } from '../../core/time/time';

const MINUTE_MS = 60_000;

/** Returns the time until a match starts, or null if it is unknown or past. */
export function kickoffLabel(scheduledAt: string | null | undefined, now: Date): string | null {
  if (!scheduledAt) return null;
  const kickoff = new Date(scheduledAt);
  const msUntilKickoff = toLocalClock(kickoff).getTime() - toLocalClock(now).getTime(); // NaN for dates out of range
  if (!(msUntilKickoff > 0)) return null;

  const minutes = Math.round(msUntilKickoff / MINUTE_MS);
  if (minutes < 60) return `Starts in ${minutes}m`;
  const hours = Math.floor(minutes / 60);
  if (hours < 12) return `Starts in ${hours}h ${minutes % 60}m`;

  const day = localDay(kickoff) === localDay(now) ? 'Today' : weekdayName(localDay(kickoff)).slice(0, 3);
  return `${day} ${formatTimeOfDay(kickoff)}`;
}
