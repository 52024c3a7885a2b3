import { DAY, dateAt } from '../../core/time/time';
import type { CardEvent } from './props';

/** From the day before until the night after, people may be there. */
export function isAround({ event_date }: CardEvent, now: Date) {
  const day = event_date && dateAt(event_date);
  if (!day) return true;
  const since = (now.getTime() - day.getTime()) / DAY;
  return since >= -1 && since < 2;
}
