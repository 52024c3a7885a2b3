import { useEffect } from 'react';
import { refetchEventListeners } from '../data/events/eventBroadcasts';
import { ownRsvps } from '../data/events/ownRsvps';
import { rsvpStatusOf } from '../data/events/viewerStatus';
import { eventStore } from '../eventkit/eventStore';

/** Applies RSVP changes from the user's other devices. */
export function useRsvpSync(userId: string | null) {
  useEffect(() => {
    if (!userId) return;
    return ownRsvps.watch(userId, {
      onRow({ event_id, status = null, tier_id = null }) {
        if (!event_id) return;
        const current = eventStore.viewerStatus(event_id);
        const rsvp = rsvpStatusOf([{ status }]);
        // Ignore changes that were made on this device.
        if (current.rsvp === rsvp && current.tier === tier_id) return;
        eventStore.updateViewerStatus(event_id, { rsvp: rsvp, tier: tier_id }, Date.now());
        refetchEventListeners(event_id, 'places');
      },
    });
  }, [userId]);
}
