import { DAY_MS, eventStart, HOUR_MS } from '../../core/time/time';
import { expectedEnd } from '../../data/events/eventHours';
import type { Event } from '../../data/records';
import { daysUntil } from '../../eventkit/eventText';

const SOON_MS = 6 * HOUR_MS;

export interface StartLabel {
  text: string;
  isLive?: boolean;
  isSoon?: boolean;
}

/**
 * Returns "LIVE", "in 40m", "in 5h", "Tomorrow", "in 3d", or "Today" if the time is unknown. Returns null for
 * events that are over, undated or further ahead.
 */
export function startsInLabel(
  event: Pick<Event, 'event_date' | 'event_time' | 'end_date' | 'end_time'> &
    Partial<Pick<Event, 'here_count'>>,
  now: Date,
): StartLabel | null {
  const start = eventStart(event);
  const end = expectedEnd(event);
  if (!start || !end || end < now) return null;
  const left = start.getTime() - now.getTime();
  if (left <= 0) return { text: 'LIVE', isLive: true };
  const days = daysUntil(event.event_date ?? '', now);
  if (event.event_time) {
    const minutes = Math.max(1, Math.floor(left / 60_000));
    if (minutes < 60) return { text: `in ${minutes}m`, isSoon: true };
    if (left < DAY_MS) return { text: `in ${Math.floor(minutes / 60)}h`, isSoon: left < SOON_MS };
  }
  if (!days) return { text: 'Today' };
  if (days > 6) return null;
  return { text: days === 1 ? 'Tomorrow' : `in ${days}d` };
}
