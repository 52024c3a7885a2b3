import { useEffect, useState } from 'react';
import type { ActiveRsvpStatus } from '../eventkit/rsvp/rsvpOptions';
import { rsvpOutbox } from '../eventkit/rsvp/rsvpOutbox';

/**
 * Returns the RSVP that is queued until the device is online, or undefined. Loads the queue from storage
 * first.
 */
export function useUnsentRsvp(eventId: string, userId: string | null) {
  const [unsentStatus, setUnsentStatus] = useState<ActiveRsvpStatus>();
  useEffect(() => {
    if (!userId) return;
    const update = () => setUnsentStatus(rsvpOutbox.all().find(({ id }) => id === eventId)?.status);
    rsvpOutbox.open(userId);
    update();
    return rsvpOutbox.watch(update);
  }, [eventId, userId]);
  return unsentStatus;
}
