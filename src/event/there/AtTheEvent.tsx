import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { whyClosed } from '../../data/events/eventHours';
import { useHere } from '../../device/place/here';
import { useMarks } from '../../eventkit/eventStore';
import type { CardSlot } from '../../shell/slots';
import { GUTTER, useRoles } from '../../theme';
import { landing, notYet } from '../landing';
import { PresenceBar } from './PresenceBar';
import { ReturnPathCard } from './ReturnPathCard';
import { isGoingHome } from './ride';
import { usePresent } from './usePresent';

/** Around the start, and from the first arrival on: who is there, and later who goes home the same way. */
export default function AtTheEvent({ event, userId }: CardSlot) {
  const now = useMinute();
  const here = useHere();
  const { isHere } = useMarks(event.id);
  // Stays open when the first person checks in.
  const [isExpanded, setExpanded] = useState(false);
  const isOpen = !whyClosed(event, now) && !notYet(event, now);
  const isBusy = !!event.here_count;
  const isNear = landing(event, here, now) === 'here';
  // The door names nobody: only who touched down can be seen.
  if ((isBusy && event.touchdown_count) || isHere)
    return <Crowd {...{ event, userId, now, isHere, isOpen, isNear, isExpanded, setExpanded }} />;
  // Nobody is there, and nothing to do from far away or hours before.
  if (!(isBusy && isOpen) && !isNear) return null;
  return (
    <Foot>
      <PresenceBar {...{ event, userId, isHere, isOpen, isNear, isExpanded, setExpanded }} people={[]} />
    </Foot>
  );
}

interface CrowdProps extends CardSlot {
  now: Date;
  isHere: boolean;
  isOpen: boolean;
  isNear: boolean;
  isExpanded: boolean;
  setExpanded: (isExpanded: boolean) => void;
}

function Crowd({ now, ...bar }: CrowdProps) {
  const { event, userId, isHere, isOpen } = bar;
  const { people, star, write, hasFailed, reload } = usePresent(event, userId, isHere);
  if (!isOpen && !people?.length) return null;
  return (
    <Foot>
      <PresenceBar
        {...bar}
        people={people}
        hasFailed={hasFailed}
        onRetry={reload}
        onStar={star}
        onWrite={write}
      />
      {!!userId && !!people && isGoingHome(event, now) && (
        <ReturnPathCard eventId={event.id} people={people} isHere={isHere} />
      )}
    </Foot>
  );
}

function Foot({ children }: { children: React.ReactNode }) {
  const roles = useRoles();
  return <View style={[styles.foot, { borderTopColor: roles.line }]}>{children}</View>;
}

const styles = StyleSheet.create({
  foot: {
    marginHorizontal: 7,
    paddingHorizontal: GUTTER - 8,
    borderTopWidth: 1,
  },
});
