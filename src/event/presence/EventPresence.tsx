import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { closedReason } from '../../data/events/eventHours';
import { useLastPosition } from '../../device/place/lastPosition';
import { useStoredViewerStatus } from '../../eventkit/eventStore';
import type { CardSlotProps } from '../../shell/slots';
import { GUTTER, useColors } from '../../theme';
import { notOpenYetReason, touchDownAvailability } from '../touchDownAvailability';
import { PresenceBar } from './PresenceBar';
import { ReturnPathCard } from './ReturnPathCard';
import { isTimeToGoHome } from './rideGroups';
import { usePresentPeople } from './usePresentPeople';

/** Shows who is at the event and, towards its end, suggests shared rides home. */
export default function EventPresence({ event, userId }: CardSlotProps) {
  const now = useMinute();
  const position = useLastPosition();
  const { isHere } = useStoredViewerStatus(event.id);
  // State is kept here, so that the section stays open after the first check-in.
  const [isExpanded, setExpanded] = useState(false);
  const isOpen = !closedReason(event, now) && !notOpenYetReason(event, now);
  const isBusy = !!event.here_count;
  const isNear = touchDownAvailability(event, position, now) === 'here';
  // The list contains only people who touched down, not those who were only scanned at the door.
  if ((isBusy && event.touchdown_count) || isHere)
    return <PresentPeople {...{ event, userId, now, isHere, isOpen, isNear, isExpanded, setExpanded }} />;
  // Show the section only while Touch Down is open, and only if people are there or the user is at the venue.
  if (!(isBusy && isOpen) && !isNear) return null;
  return (
    <SectionFooter>
      <PresenceBar {...{ event, userId, isHere, isOpen, isNear, isExpanded, setExpanded }} people={[]} />
    </SectionFooter>
  );
}

interface PresentPeopleProps extends CardSlotProps {
  now: Date;
  isHere: boolean;
  isOpen: boolean;
  isNear: boolean;
  isExpanded: boolean;
  setExpanded: (isExpanded: boolean) => void;
}

function PresentPeople({ now, ...bar }: PresentPeopleProps) {
  const { event, userId, isHere, isOpen } = bar;
  const { people, star, messagePerson, hasFailed, reload } = usePresentPeople(event, userId, isHere);
  if (!isOpen && !people?.length) return null;
  return (
    <SectionFooter>
      <PresenceBar
        {...bar}
        people={people}
        hasFailed={hasFailed}
        onRetry={reload}
        onStar={star}
        onWrite={messagePerson}
      />
      {!!userId && !!people && isTimeToGoHome(event, now) && (
        <ReturnPathCard eventId={event.id} people={people} isHere={isHere} />
      )}
    </SectionFooter>
  );
}

function SectionFooter({ children }: { children: React.ReactNode }) {
  const colors = useColors();
  return <View style={[styles.foot, { borderTopColor: colors.line }]}>{children}</View>;
}

const styles = StyleSheet.create({
  foot: {
    marginHorizontal: 7,
    paddingHorizontal: GUTTER - 8,
    borderTopWidth: 1,
  },
});
