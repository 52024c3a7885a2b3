import { DAY_MS, instantAt } from '../../core/time/time';
import type { CardEvent } from './props';

/** Returns whether people may be at the event: from the day before its date until the day after. */
export function isNearEventDate({ event_date }: CardEvent, now: Date) {
  const day = event_date && instantAt(event_date);
  if (!day) return true;
  const since = (now.getTime() - day.getTime()) / DAY_MS;
  return since >= -1 && since < 2;
}
