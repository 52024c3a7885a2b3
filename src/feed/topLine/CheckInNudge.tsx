import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useLatest } from '../../core/hooks/useLatest';
import { useWhenOnline } from '../../device/network/useWhenOnline';
import { LocationService } from '../../device/place/locationService';
import { useStoredViewerStatus } from '../../eventkit/eventStore';
import { useLiveEvents } from '../../eventkit/liveEvents';
import { useColors } from '../../theme';
import { Text } from '../../ui/Text';
import { useIsAppActive } from '../../ui/useIsAppActive';
import type { StripProps } from '../feedStrips';
import { type CheckInEvent, isCheckInOpen, nearestCheckInTarget, readCheckInTargets } from './checkInTargets';
import { TopLineRow } from './TopLineRow';

/** Offers Touch Down when the user opens the app at a venue. */
export default function CheckInNudge({ section }: StripProps) {
  const { userId, onOpenEventById } = section;
  const [venue, setVenue] = useState<CheckInEvent | null>(null);
  const isInFront = useIsAppActive();
  const hasRequestedPosition = useRef(false);
  const isUnread = useRef(false);
  const start = useLatest();

  const findVenue = async () => {
    const isLatest = start();
    const targets = userId ? await readCheckInTargets(userId, new Date()) : [];
    if (!isLatest()) return;
    isUnread.current = !targets;
    if (!targets) return setVenue((now) => (now && isCheckInOpen(now, new Date()) ? now : null));
    // Ask only once for the location permission, and never after a refusal.
    const wasRequested = hasRequestedPosition.current || (await LocationService.hasRefused());
    const canRequest = targets.length > 0 && (!wasRequested || (await LocationService.isAllowed()));
    if (!isLatest()) return;
    hasRequestedPosition.current ||= targets.length > 0;
    const position = canRequest ? await LocationService.requestAndGet() : null;
    const nearest = nearestCheckInTarget(targets, position, new Date());
    if (isLatest()) setVenue(nearest?.isHere ? null : nearest);
  };
  const onInFront = useEffectEvent(findVenue);
  useEffect(() => {
    if (isInFront) void onInFront();
  }, [userId, isInFront]);
  // Retry when back online: the connection at a full venue is often poor.
  useWhenOnline(() => void (isUnread.current && findVenue()));
  // The event may be moved or cancelled while the user is there.
  const refreshVenue = () => void (venue && findVenue());
  useLiveEvents({ onChanged: ({ id }) => id === venue?.id && refreshVenue(), onMissed: refreshVenue });

  return venue && <VenueCheckIn key={venue.id} venue={venue} onOpen={() => onOpenEventById(venue.id)} />;
}

function VenueCheckIn({ venue, onOpen }: { venue: CheckInEvent; onOpen: () => void }) {
  const colors = useColors();
  const { isHere } = useStoredViewerStatus(venue.id);
  if (isHere) return null;
  return (
    <TopLineRow
      color={colors.success}
      icon="map-pin"
      text={
        <Text variant="small" color="text">
          You're at <Text variant="label">{venue.venue_name || venue.title}</Text>
        </Text>
      }
      caption="Touch Down to get counted"
      action={{ label: 'Touch Down', accessibilityLabel: `Touch Down at ${venue.title}`, onPress: onOpen }}
    />
  );
}
