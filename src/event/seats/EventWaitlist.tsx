import { use } from 'react';
import { useNow } from '../../core/hooks/useMinute';
import { ANY_TIER } from '../../data/events/door/eventSeats';
import { closedReason } from '../../data/events/eventHours';
import { useStoredViewerStatus } from '../../eventkit/eventStore';
import { setWaitlistEntry } from '../../eventkit/rsvp/waitlist';
import type { EventSlotProps } from '../../shell/slots';
import { Button } from '../../ui/Button';
import { Section } from '../../ui/section/Section';
import { SectionPositionContext } from '../../ui/section/sectionNeighbors';
import { availableWaitlists, waitingCountText } from './availableWaitlists';
import { confirmAdmitNewMembers } from './confirmAdmitNewMembers';
import { useEventSeats } from './useEventSeats';

/** Shows the available waitlists, their length and buttons to join or leave them. */
export default function EventWaitlist({ event, userId, rights, isSoldOut }: EventSlotProps) {
  const sectionPosition = use(SectionPositionContext);
  const {
    isReading,
    hasFailed,
    reload,
    left,
    waiting: waitingCount,
    totalWaiting,
    nonMemberCount,
    ownTier,
    ownWaitlistKey,
  } = useEventSeats(event.id, userId);
  const isGoing = useStoredViewerStatus(event.id).rsvp === 'going';
  const isClosed = useNow((now) => !!closedReason(event, now));
  const tiers = event.rsvp_tiers ?? [];
  const isOnWaitlist = (key: string) => key === ownWaitlistKey;
  const hasReservedSpots = nonMemberCount > 0 || isOnWaitlist(ANY_TIER);
  const waitlists = availableWaitlists({
    tiers,
    isSoldOut,
    isGoing,
    ownTier,
    ownWaitlistKey,
    isKept: hasReservedSpots,
    isFull: (tier) => left(tier) === 0 || isOnWaitlist(tier.id),
  });
  const displayedCount = (key: string) => {
    if (key !== ANY_TIER) return waitingCount(key);
    if (!isSoldOut) return nonMemberCount || waitingCount(key);
    // For a sold-out event, the organiser sees the total of all waitlists.
    return rights.isOrganiser ? totalWaiting : waitingCount(key);
  };
  if (isReading || isClosed) return null;
  return waitlists.map(({ key, title }, index) => (
    <SectionPositionContext
      key={key}
      value={
        sectionPosition && {
          ...sectionPosition,
          joinsAbove: index > 0 || sectionPosition.joinsAbove,
          joinsBelow: index < waitlists.length - 1 || sectionPosition.joinsBelow,
        }
      }
    >
      <Section
        title={title}
        icon="users"
        invitation={waitingCountText(displayedCount(key))}
        isUsed={false}
        state={hasFailed ? 'error' : 'ready'}
        onRetry={reload}
        quietEnd={
          rights.isOrganiser && key === ANY_TIER && !isSoldOut ? (
            <Button
              kind="small"
              icon="user-check"
              label="Let them in"
              onPress={async () => (await confirmAdmitNewMembers(event.id)) && reload()}
            />
          ) : // The waitlist for any spot is joined with the RSVP button, unless the user is already on a tier's waitlist.
          rights.isOrganiser || (key === ANY_TIER && isSoldOut && !ownWaitlistKey) ? null : isOnWaitlist(
              key,
            ) ? (
            <Button
              kind="smallOutline"
              icon="bell-off"
              label="Leave Waitlist"
              onPress={() => void setWaitlistEntry(event.id, userId, null)}
            />
          ) : (
            <Button
              kind="small"
              icon="bell"
              label="Join Waitlist"
              onPress={() => void setWaitlistEntry(event.id, userId, key)}
            />
          )
        }
      />
    </SectionPositionContext>
  ));
}
