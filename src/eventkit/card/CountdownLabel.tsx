import type { ReactNode } from 'react';
import { useNow } from '../../core/hooks/useMinute';
import { eventStart, localDay } from '../../core/time/time';
import { timeLeft } from '../../core/time/timeLeft';
import { apparentEnd } from '../../data/events/eventHours';
import { PictureLabel } from '../../ui/PictureLabel';
import { daysUntil, untilText } from '../eventText';
import { countdownText } from './cardText';
import type { CardEvent } from './props';

interface TimeLeftProps {
  event: CardEvent;
  children: (text: string) => ReactNode;
}

/** Until a day whose hour nobody has named, no hours are counted. */
const daysText = (days: number) => (days ? `${days}d` : 'Today');

/** How long until an event, and while it runs how long it goes on; empty once it is over. */
function timeText(event: CardEvent, now: Date) {
  const start = event.event_date ? eventStart(event) : null;
  if (!start) return '';
  const left = timeLeft(start.getTime(), now.getTime());
  if (left.over) return now < (apparentEnd(event) ?? start) ? untilText(event, now) : '';
  const hasHour = !!(event.event_time || event.date_time);
  return hasHour ? countdownText(left) : daysText(daysUntil(localDay(start), now));
}

/** Hands over the time left in words; nothing once it is over. */
export function TimeLeft({ event, children }: TimeLeftProps) {
  const text = useNow((now) => timeText(event, now));
  return text && children(text);
}

/** The same on the event's picture. */
export const CountdownLabel = ({ event }: { event: CardEvent }) => (
  <TimeLeft event={event}>{(text) => <PictureLabel icon="clock" label={text} />}</TimeLeft>
);
