import { eventStart } from '../../core/time/time';
import { Countdown } from '../../ui/Countdown';
import { PictureLabel } from '../../ui/PictureLabel';
import { countdownText } from './cardText';
import type { CardEvent } from './props';

/** How long until the event, on its picture. */
export function CountdownLabel({ event }: { event: CardEvent }) {
  const start = event.event_date ? eventStart(event) : null;
  if (!start) return null;
  return (
    <Countdown to={start} every={60_000}>
      {(left) => !left.over && <PictureLabel icon="clock" label={countdownText(left)} />}
    </Countdown>
  );
}
