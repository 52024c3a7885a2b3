import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { closedReason } from '../../data/events/eventHours';
import { useLastPosition } from '../../device/place/lastPosition';
import { useViewerEventState } from '../../eventkit/eventStore';
import type { CardSlotProps } from '../../shell/slots';
import { GUTTER, useColors } from '../../theme';
import { notOpenYetReason, touchDownAvailability } from '../touchDownAvailability';
import { PresenceBar } from './PresenceBar';
import { ReturnPathCard } from './ReturnPathCard';
import { isTimeToGoHome } from './rideGroups';
import { usePresentPeople } from './usePresentPeople';

/** Around the start, and from the first arrival on: who is there, and later who goes home the same way. */
export default function EventPresence({ event, userId }: CardSlotProps) {
  const now = useMinute();
  const here = useLastPosition();
  const { isHere } = useViewerEventState(event.id);
  // Stays open when the first person checks in.
  const [isExpanded, setExpanded] = useState(false);
  const isOpen = !closedReason(event, now) && !notOpenYetReason(event, now);
  const isBusy = !!event.here_count;
  const isNear = touchDownAvailability(event, here, now) === 'here';
  // The door names nobody: only who touched down can be seen.
  if ((isBusy && event.touchdown_count) || isHere)
    return <PresentPeople {...{ event, userId, now, isHere, isOpen, isNear, isExpanded, setExpanded }} />;
  // Nobody is there, and nothing to do from far away or hours before.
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
  const { people, star, write, hasFailed, reload } = usePresentPeople(event, userId, isHere);
  if (!isOpen && !people?.length) return null;
  return (
    <SectionFooter>
      <PresenceBar
        {...bar}
        people={people}
        hasFailed={hasFailed}
        onRetry={reload}
        onStar={star}
        onWrite={write}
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
