import type { ReactNode } from 'react';
import { eventStart, localDay } from '../../core/time/time';
import { apparentEnd } from '../../data/events/eventHours';
import { Countdown } from '../../ui/Countdown';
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

/** How long until an event, and while it runs how long it goes on; nothing once it is over. */
export function TimeLeft({ event, children }: TimeLeftProps) {
  const start = event.event_date ? eventStart(event) : null;
  if (!start) return null;
  const hasHour = !!(event.event_time || event.date_time);
  return (
    <Countdown to={start} every={60_000}>
      {(ahead) =>
        ahead.over ? (
          <Countdown to={apparentEnd(event) ?? start} every={60_000}>
            {(left) => !left.over && children(untilText(event))}
          </Countdown>
        ) : (
          children(hasHour ? countdownText(ahead) : daysText(daysUntil(localDay(start))))
        )
      }
    </Countdown>
  );
}

/** The same on the event's picture. */
export const CountdownLabel = ({ event }: { event: CardEvent }) => (
  <TimeLeft event={event}>{(text) => <PictureLabel icon="clock" label={text} />}</TimeLeft>
);
