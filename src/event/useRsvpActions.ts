import { useState } from 'react';
import type { Event } from '../data/records';
import { toggleFollowHost, VIBE_MESSAGES, vibe } from '../eventkit/eventActions';
import { saveRsvp } from '../eventkit/rsvp/rsvpActions';
import { type ActiveRsvpStatus, RSVP_MESSAGES } from '../eventkit/rsvp/rsvpOptions';

/** Returns the page's actions to RSVP, vibe and follow. */
export function useRsvpActions(event: Event, userId: string | null, onRsvpSaved: () => void) {
  const [locked, setLocked] = useState(0);
  return {
    async answer(status: ActiveRsvpStatus) {
      const onToastShown = () => setLocked(Date.now());
      if (await saveRsvp(event, userId, status, RSVP_MESSAGES.onPage, onToastShown)) onRsvpSaved();
    },
    vibe: () => void vibe(event.id, userId, VIBE_MESSAGES.onPage),
    follow: () => void toggleFollowHost(event.author_id, userId),
    /** Time of the last "Locked In", which triggers a spark animation. */
    locked,
  };
}
