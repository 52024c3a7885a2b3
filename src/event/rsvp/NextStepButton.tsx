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

/** Opens the RSVP sheet, or the ticket if the user is going. */
export const openRsvpSheet = ({ event, viewerStatus, refresh }: EventPage) =>
  openScreen('rsvp', {
    event,
    showTicket: viewerStatus.rsvp === 'going',
    // Refetch: the RSVP can be changed in the sheet.
    onRsvped: () => void refresh(),
  });

/**
 * Shows the button for the next action: scan tickets, touch down, RSVP, show the ticket or join the waitlist.
 */
export function NextStepButton(props: NextStepProps) {
  const { canTouchDown, isScanning } = props.page;
  if (isScanning) return <ScanTicketsButton {...props} />;
  if (canTouchDown) return <TouchDownButton {...props} />;
  return <RsvpOrWaitlistButton {...props} />;
}

/** Shows the user's RSVP, ticket or waitlist button. */
export function RsvpOrWaitlistButton(props: NextStepProps) {
  const { isSoldOut, viewerStatus } = props.page;
  return isSoldOut && viewerStatus.rsvp !== 'going' ? (
    <WaitlistButton {...props} />
  ) : (
    <RsvpButton {...props} />
  );
}

export function RsvpButton({ page, ...buttonProps }: NextStepProps) {
  const afterSignIn = useContinueAfterSignIn(page.userId, (isFromTap) => {
    if (isFromTap && page.canAnswer) openRsvpSheet(page);
  });
  const handlePress = () => {
    if (page.userId) return void openRsvpSheet(page);
    afterSignIn.tap();
    openSignUpForEvent(page.event.id);
  };
  return (
    <Button
      {...buttonProps}
      label={page.viewerStatus.rsvp === 'going' ? 'Show Ticket' : 'RSVP'}
      onPress={handlePress}
    />
  );
}

/** Shows a button that opens the ticket scanner. Rendered for the organiser's team while the door is open. */
export function ScanTicketsButton({ page: { event }, ...buttonProps }: NextStepProps) {
  // Preload the scanner: there may be no signal at the door.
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
  const { isReading, ownWaitlistKey } = useEventSeats(event.id, userId);
  // True on a tier's waitlist too. Joining the general waitlist by mistake would lose the position there.
  const isOnWaitlist = ownWaitlistKey !== null;
  const afterSignIn = useContinueAfterSignIn(userId, async (isFromTap) => {
    if (!isFromTap) return;
    // After signing in, the user may turn out to have a spot or a waitlist position already.
    await Promise.all([refresh(), readSeats(event.id)]);
    const { rsvp, line: waitlistKey } = eventStore.viewerStatus(event.id);
    if (rsvp !== 'going' && !waitlistKey) void setWaitlistEntry(event.id, userId, ANY_TIER);
  });
  const handlePress = () => {
    if (userId) return void setWaitlistEntry(event.id, userId, isOnWaitlist ? null : ANY_TIER);
    afterSignIn.tap();
    openSignUpForEvent(event.id);
  };
  return (
    <Button
      {...buttonProps}
      kind={isOnWaitlist ? 'secondary' : buttonProps.kind}
      label={isOnWaitlist ? 'Leave Waitlist' : 'Join Waitlist'}
      busy={!!userId && isReading}
      onPress={handlePress}
    />
  );
}
