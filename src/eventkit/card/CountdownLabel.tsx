import type { ReactNode } from 'react';
import { eventStart, likelyEnd } from '../../core/time/time';
import { Countdown } from '../../ui/Countdown';
import { PictureLabel } from '../../ui/PictureLabel';
import { untilText } from '../eventText';
import { countdownText } from './cardText';
import type { CardEvent } from './props';

interface TimeLeftProps {
  event: CardEvent;
  children: (text: string) => ReactNode;
}

/** How long until an event, and while it runs how long it goes on; nothing once it is over. */
export function TimeLeft({ event, children }: TimeLeftProps) {
  const start = event.event_date ? eventStart(event) : null;
  if (!start) return null;
  return (
    <Countdown to={start} every={60_000}>
      {(ahead) =>
        ahead.over ? (
          <Countdown to={likelyEnd(event) ?? start} every={60_000}>
            {(left) => !left.over && children(untilText(event))}
          </Countdown>
        ) : (
          children(countdownText(ahead))
        )
      }
    </Countdown>
  );
}

/** The same on the event's picture. */
export const CountdownLabel = ({ event }: { event: CardEvent }) => (
  <TimeLeft event={event}>{(text) => <PictureLabel icon="clock" label={text} />}</TimeLeft>
);
