import { useEffect } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { ANY_PLACE } from '../../data/events/door/eventPlaces';
import { wait } from '../../eventkit/answer/waitlist';
import { eventStore } from '../../eventkit/eventStore';
import { signUpFor } from '../../eventkit/signInFor';
import { useGuestTap } from '../../eventkit/useGuestTap';
import { openDoor, prepareDoor } from '../../shell/doors';
import { Button, type ButtonProps } from '../../ui/Button';
import { readPlaces } from '../places/readPlaces';
import { usePlaces } from '../places/usePlaces';
import type { EventPage, OfPage } from '../useEventPage';

type StepProps = OfPage & { kind?: ButtonProps['kind']; style?: StyleProp<ViewStyle> };

/** The answer to the invitation; for who is going, the ticket that came of it. */
export const openAnswer = ({ event, standing, refresh }: EventPage) =>
  openDoor('rsvp', {
    event,
    showTicket: standing.answer === 'going',
    // The answer can be changed there too.
    onRsvped: () => void refresh(),
  });

/** What there is to press now: the scanner, an answer, the ticket, the Touch Down, or the line for a free place. */
export function NextStep(props: StepProps) {
  const { isLanding, isScanning } = props.page;
  if (isScanning) return <ScanStep {...props} />;
  if (isLanding) return <TouchDownStep {...props} />;
  return <RsvpStep {...props} />;
}

/** The viewer's own RSVP, ticket or place on the waitlist; beside `NextStep` where that is something else. */
export function RsvpStep(props: StepProps) {
  const { isSoldOut, standing } = props.page;
  return isSoldOut && standing.answer !== 'going' ? <WaitStep {...props} /> : <AnswerStep {...props} />;
}

export function AnswerStep({ page, ...look }: StepProps) {
  const guest = useGuestTap(page.userId, (isAtTap) => {
    if (isAtTap && page.canAnswer) openAnswer(page);
  });
  const press = () => {
    if (page.userId) return void openAnswer(page);
    guest.tap();
    signUpFor(page.event.id);
  };
  return (
    <Button {...look} label={page.standing.answer === 'going' ? 'Show Ticket' : 'RSVP'} onPress={press} />
  );
}

/** For the organiser and their team, while guests arrive. */
export function ScanStep({ page: { event }, ...look }: StepProps) {
  // There may be no signal at the door.
  useEffect(() => prepareDoor('eventTools'), []);
  return (
    <Button
      {...look}
      icon="camera"
      label="Scan tickets"
      onPress={() => openDoor('eventTools', { event, tab: 'scan' })}
    />
  );
}

function TouchDownStep({ page: { visit }, ...look }: StepProps) {
  return (
    <Button
      {...look}
      icon="map-pin"
      label="Touch Down"
      busy={visit.isBusy('touchDown')}
      onPress={visit.touchDown}
    />
  );
}

function WaitStep({ page, ...look }: StepProps) {
  const { event, userId, refresh } = page;
  const { isReading, ownLine } = usePlaces(event.id, userId);
  // Also for a tier, since before all was sold out: whoever joined this line by mistake would lose that turn.
  const isWaiting = ownLine !== null;
  const guest = useGuestTap(userId, async (isAtTap) => {
    if (!isAtTap) return;
    // They may have a place already, in a house that is full for everybody else, or wait for one in a tier.
    await Promise.all([refresh(), readPlaces(event.id)]);
    const { answer, line } = eventStore.marks(event.id);
    if (answer !== 'going' && !line) void wait(event.id, userId, ANY_PLACE);
  });
  const press = () => {
    if (userId) return void wait(event.id, userId, isWaiting ? null : ANY_PLACE);
    guest.tap();
    signUpFor(event.id);
  };
  return (
    <Button
      {...look}
      kind={isWaiting ? 'secondary' : look.kind}
      label={isWaiting ? 'Leave Waitlist' : 'Join Waitlist'}
      busy={!!userId && isReading}
      onPress={press}
    />
  );
}
