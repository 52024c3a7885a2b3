import { use } from 'react';
import { useNow } from '../../core/hooks/useMinute';
import { ANY_PLACE } from '../../data/events/door/eventPlaces';
import { whyClosed } from '../../data/events/eventHours';
import { wait } from '../../eventkit/answer/waitlist';
import { useMarks } from '../../eventkit/eventStore';
import type { EventSection } from '../../shell/slots';
import { Button } from '../../ui/Button';
import { PlaceContext } from '../../ui/section/neighbours';
import { Section } from '../../ui/section/Section';
import { openLines, waitingText } from './lines';
import { usePlaces } from './usePlaces';
import { welcomeNewcomers } from './welcomeNewcomers';

/** Waiting for a place: what is full, how many wait for it, and the way into the line of a tier. */
export default function EventWaitlist({ event, userId, rights, isSoldOut }: EventSection) {
  const place = use(PlaceContext);
  const { isReading, hasFailed, reload, left, waiting, allWaiting, strangers, ownTier, ownLine } = usePlaces(
    event.id,
    userId,
  );
  const isGoing = useMarks(event.id).answer === 'going';
  const isClosed = useNow((now) => !!whyClosed(event, now));
  const tiers = event.rsvp_tiers ?? [];
  const isKept = strangers > 0 || ownLine === ANY_PLACE;
  const lines = openLines({
    tiers,
    isSoldOut,
    isGoing,
    ownTier,
    ownLine,
    isKept,
    isFull: (tier) => left(tier) === 0 || ownLine === tier.id,
  });
  const inLine = (key: string) => {
    if (key !== ANY_PLACE) return waiting(key);
    if (!isSoldOut) return strangers || waiting(key);
    // The host of a full house reads one number.
    return rights.isOrganiser ? allWaiting : waiting(key);
  };
  if (isReading || isClosed) return null;
  return lines.map(({ key, title }, at) => (
    <PlaceContext
      key={key}
      value={
        place && {
          ...place,
          joinsAbove: at > 0 || place.joinsAbove,
          joinsBelow: at < lines.length - 1 || place.joinsBelow,
        }
      }
    >
      <Section
        title={title}
        icon="users"
        invitation={waitingText(inLine(key))}
        isUsed={false}
        state={hasFailed ? 'error' : 'ready'}
        onRetry={reload}
        quietEnd={
          rights.isOrganiser && key === ANY_PLACE && !isSoldOut ? (
            <Button
              kind="small"
              icon="user-check"
              label="Let them in"
              onPress={async () => (await welcomeNewcomers(event.id)) && reload()}
            />
          ) : // The one for any place begins where one would answer, unless that leads out of a tier's.
          rights.isOrganiser || (key === ANY_PLACE && isSoldOut && !ownLine) ? null : ownLine === key ? (
            <Button
              kind="smallOutline"
              icon="bell-off"
              label="Leave Waitlist"
              onPress={() => void wait(event.id, userId, null)}
            />
          ) : (
            <Button
              kind="small"
              icon="bell"
              label="Join Waitlist"
              onPress={() => void wait(event.id, userId, key)}
            />
          )
        }
      />
    </PlaceContext>
  ));
}
