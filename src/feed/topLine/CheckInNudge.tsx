import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useLatest } from '../../core/hooks/useLatest';
import { useBackOnline } from '../../device/network/useBackOnline';
import { LocationService } from '../../device/place/locationService';
import { useMarks } from '../../eventkit/eventStore';
import { useLiveEvents } from '../../eventkit/liveEvents';
import { useRoles } from '../../theme';
import { Text } from '../../ui/Text';
import { useAppInFront } from '../../ui/useAppInFront';
import type { StripGiven } from '../strips';
import { isOn, nearestCheckInTarget, readCheckInTargets, type Venue } from './checkIn';
import { TopLineRow } from './TopLineRow';

/** Whoever opens the app at the venue is offered the Touch Down. */
export default function CheckInNudge({ section }: StripGiven) {
  const { userId, onOpenEventById } = section;
  const [venue, setVenue] = useState<Venue | null>(null);
  const isInFront = useAppInFront();
  const hasAsked = useRef(false);
  const isUnread = useRef(false);
  const start = useLatest();

  const look = async () => {
    const isLatest = start();
    const targets = userId ? await readCheckInTargets(userId, new Date()) : [];
    if (!isLatest()) return;
    isUnread.current = !targets;
    if (!targets) return setVenue((now) => (now && isOn(now, new Date()) ? now : null));
    // Asked for once; who has said no is left alone.
    const isAsked = hasAsked.current || (await LocationService.hasSaidNo());
    const mayAsk = targets.length > 0 && (!isAsked || (await LocationService.isAllowed()));
    if (!isLatest()) return;
    hasAsked.current ||= targets.length > 0;
    const position = mayAsk ? await LocationService.requestAndGet() : null;
    const nearest = nearestCheckInTarget(targets, position, new Date());
    if (isLatest()) setVenue(nearest?.isHere ? null : nearest);
  };
  const onFront = useEffectEvent(look);
  useEffect(() => {
    if (isInFront) void onFront();
  }, [userId, isInFront]);
  // A full house has a weak signal.
  useBackOnline(() => void (isUnread.current && look()));
  // It moves to another place, or is off, while somebody stands there.
  const lookAgain = () => void (venue && look());
  useLiveEvents({ onChanged: ({ id }) => id === venue?.id && lookAgain(), onMissed: lookAgain });

  return venue && <AtVenue key={venue.id} venue={venue} onOpen={() => onOpenEventById(venue.id)} />;
}

function AtVenue({ venue, onOpen }: { venue: Venue; onOpen: () => void }) {
  const roles = useRoles();
  const { isHere } = useMarks(venue.id);
  if (isHere) return null;
  return (
    <TopLineRow
      color={roles.success}
      icon="map-pin"
      text={
        <Text variant="small" color="text">
          You're at <Text variant="label">{venue.venue_name || venue.title}</Text>
        </Text>
      }
      below="Touch Down to get counted"
      action={{ label: 'Touch Down', accessibilityLabel: `Touch Down at ${venue.title}`, onPress: onOpen }}
    />
  );
}
