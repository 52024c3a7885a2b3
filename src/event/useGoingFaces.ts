import { useEffect, useEffectEvent } from 'react';
import { refetchSpreadMs } from '../data/events/eventBroadcasts';
import { useRead } from '../data/kit/useRead';
import type { Event } from '../data/records';
import { useEventBroadcasts } from '../eventkit/useEventBroadcasts';
import { readGoingPeople } from './goingPeople';

const MAX_PROFILE_PICTURES = 7;

/** Returns the first people who are going; null while loading. */
export function useGoingFaces({ id, going }: Event, userId: string | null, refreshViewerStatus: () => void) {
  const { value: faces = null, reload: read } = useRead(`${id} ${userId}`, async () =>
    // Signed-out users see only the number of people.
    userId ? readGoingPeople(id, MAX_PROFILE_PICTURES) : [],
  );
  /** Refetches the people and the viewer's status, which contains how many of them the viewer follows. */
  const readGuests = () => {
    read();
    refreshViewerStatus();
  };
  const refetchIfVisible = () => {
    // Refetch only if the new person would be visible. In larger groups, just the number changes.
    if (!faces || going === faces.length || Math.min(going, faces.length) >= MAX_PROFILE_PICTURES) return;
    readGuests();
  };
  const onCountChange = useEffectEvent(refetchIfVisible);
  const isLoaded = faces !== null;
  useEffect(() => onCountChange(), [going, isLoaded]);
  // Booking a tier changes the count before the RSVP is stored, so refetch.
  useEventBroadcasts(id, 'places', refetchIfVisible);
  // Refetch when people switch to ghost mode or back.
  useEventBroadcasts(id, 'guests', readGuests, undefined, () => refetchSpreadMs(going));
  return { faces, read };
}
