import { useEffect } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { ANY_TIER } from '../../data/events/door/eventSeats';
import { eventStore } from '../../eventkit/eventStore';
import { setWaitlistEntry } from '../../eventkit/rsvp/waitlist';
import { openSignUpForEvent } from '../../eventkit/signInForEvent';
import { useContinueAfterSignIn } from '../../eventkit/useContinueAfterSignIn';
import { openScreen, preloadScreen } from '../../shell/screens';
import { Button, type ButtonProps } from '../../ui/Button';
import { readSeats } from '../seats/readSeats';
import { useEventSeats } from '../seats/useEventSeats';
import type { EventPage, EventPageProps } from '../useEventPage';

type NextStepProps = EventPageProps & { kind?: ButtonProps['kind']; style?: StyleProp<ViewStyle> };

/** The answer to the invitation; for who is going, the ticket that came of it. */
export const openRsvpSheet = ({ event, standing: viewerStatus, refresh }: EventPage) =>
  openScreen('rsvp', {
    event,
    showTicket: viewerStatus.answer === 'going',
    // The answer can be changed there too.
    onRsvped: () => void refresh(),
  });

/** What there is to press now: the scanner, an answer, the ticket, the Touch Down, or the line for a free place. */
export function NextStepButton(props: NextStepProps) {
  const { isLanding, isScanning } = props.page;
  if (isScanning) return <ScanTicketsButton {...props} />;
  if (isLanding) return <TouchDownButton {...props} />;
  return <RsvpOrWaitlistButton {...props} />;
}

/** The viewer's own RSVP, ticket or place on the waitlist; beside `NextStep` where that is something else. */
export function RsvpOrWaitlistButton(props: NextStepProps) {
  const { isSoldOut, standing: viewerStatus } = props.page;
  return isSoldOut && viewerStatus.answer !== 'going' ? (
    <WaitlistButton {...props} />
  ) : (
    <RsvpButton {...props} />
  );
}

export function RsvpButton({ page, ...buttonProps }: NextStepProps) {
  const guest = useContinueAfterSignIn(page.userId, (isAtTap) => {
    if (isAtTap && page.canAnswer) openRsvpSheet(page);
  });
  const press = () => {
    if (page.userId) return void openRsvpSheet(page);
    guest.tap();
    openSignUpForEvent(page.event.id);
  };
  return (
    <Button
      {...buttonProps}
      label={page.standing.answer === 'going' ? 'Show Ticket' : 'RSVP'}
      onPress={press}
    />
  );
}

/** For the organiser and their team, while guests arrive. */
export function ScanTicketsButton({ page: { event }, ...buttonProps }: NextStepProps) {
  // There may be no signal at the door.
  useEffect(() => preloadScreen('eventTools'), []);
  return (
    <Button
      {...buttonProps}
      icon="camera"
      label="Scan tickets"
      onPress={() => openScreen('eventTools', { event, tab: 'scan' })}
    />
  );
}

function TouchDownButton({ page: { visit }, ...buttonProps }: NextStepProps) {
  return (
    <Button
      {...buttonProps}
      icon="map-pin"
      label="Touch Down"
      busy={visit.isBusy('touchDown')}
      onPress={visit.touchDown}
    />
  );
}

function WaitlistButton({ page, ...buttonProps }: NextStepProps) {
  const { event, userId, refresh } = page;
  const { isReading, ownLine } = useEventSeats(event.id, userId);
  // Also for a tier, since before all was sold out: whoever joined this line by mistake would lose that turn.
  const isWaiting = ownLine !== null;
  const guest = useContinueAfterSignIn(userId, async (isAtTap) => {
    if (!isAtTap) return;
    // They may have a place already, in a house that is full for everybody else, or wait for one in a tier.
    await Promise.all([refresh(), readSeats(event.id)]);
    const { answer: rsvp, line: waitlistKey } = eventStore.marks(event.id);
    if (rsvp !== 'going' && !waitlistKey) void setWaitlistEntry(event.id, userId, ANY_TIER);
  });
  const press = () => {
    if (userId) return void setWaitlistEntry(event.id, userId, isWaiting ? null : ANY_TIER);
    guest.tap();
    openSignUpForEvent(event.id);
  };
  return (
    <Button
      {...buttonProps}
      kind={isWaiting ? 'secondary' : buttonProps.kind}
      label={isWaiting ? 'Leave Waitlist' : 'Join Waitlist'}
      busy={!!userId && isReading}
      onPress={press}
    />
  );
}
