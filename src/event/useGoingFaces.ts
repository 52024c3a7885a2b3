import { useEffect, useEffectEvent } from 'react';
import { refetchSpreadMs } from '../data/events/eventBroadcasts';
import { useRead } from '../data/kit/useRead';
import type { Event } from '../data/records';
import { useEventBroadcasts } from '../eventkit/useEventBroadcasts';
import { readGoingPeople } from './goingPeople';

const MAX_PROFILE_PICTURES = 7;

/** The first who are going; null while they are read. */
export function useGoingFaces({ id, going }: Event, userId: string | null, renewStanding: () => void) {
  const { value: faces = null, reload: read } = useRead(`${id} ${userId}`, async () =>
    // Without an account one learns how many they are.
    userId ? readGoingPeople(id, MAX_PROFILE_PICTURES) : [],
  );
  /** Some of them may be people whom the viewer follows. */
  const readGuests = () => {
    read();
    renewStanding();
  };
  const readMissing = () => {
    // Among the first few everybody is seen; in a crowd one more changes only the number.
    if (!faces || going === faces.length || Math.min(going, faces.length) >= MAX_PROFILE_PICTURES) return;
    readGuests();
  };
  const onCount = useEffectEvent(readMissing);
  const isRead = faces !== null;
  useEffect(() => onCount(), [going, isRead]);
  // Whoever books a tier here is counted before they are stored.
  useEventBroadcasts(id, 'places', readMissing);
  // One of them hides, or shows again.
  useEventBroadcasts(id, 'guests', readGuests, undefined, () => refetchSpreadMs(going));
  return { faces, read };
}
