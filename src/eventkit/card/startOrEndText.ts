import { eventStart, localDay } from '../../core/time/time';
import { timeLeft } from '../../core/time/timeLeft';
import { expectedEnd } from '../../data/events/eventHours';
import { daysUntil, endTimeText } from '../eventText';
import { countdownText } from './cardText';
import type { CardEvent } from './props';

/** Returns the time until an event without a start time, in days. */
const daysText = (days: number) => (days ? `${days}d` : 'Today');

/** Returns the time until the start or, while the event is running, until the end. Empty after the event. */
export function startOrEndText(event: CardEvent, now: Date) {
  const start = event.event_date ? eventStart(event) : null;
  if (!start) return '';
  const left = timeLeft(start.getTime(), now.getTime());
  if (left.isOver) return now < (expectedEnd(event) ?? start) ? endTimeText(event, now) : '';
  const hasTime = !!(event.event_time || event.date_time);
  return hasTime ? countdownText(left) : daysText(daysUntil(localDay(start), now));
}
