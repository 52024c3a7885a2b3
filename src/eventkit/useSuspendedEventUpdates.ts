import { useEffect } from 'react';
import { ownNotifications } from '../data/notifications/ownNotifications';
import { useAuth } from '../shell/session/useAuth';
import { readEvent } from './eventReads';
import { eventStore } from './eventStore';

/**
 * Of an event that is held back its guests hear no change but by their notices: where it has moved to meanwhile, a page or
 * ticket that stands open says with the notice.
 */
export const watchSuspendedEvents = (userId: string) =>
  ownNotifications.watch(userId, {
    onRow({ event_id, data }, isNew) {
      const isClosed = isNew && (data as { is_page_closed?: boolean } | null)?.is_page_closed;
      if (!isClosed || !event_id) return;
      const { answer: rsvp, performs } = eventStore.marks(event_id);
      // Nobody else can read it. A page that was opened meanwhile knows what stands on a ticket alone, and no answer.
      if (rsvp === 'going' || rsvp === 'maybe' || performs || eventStore.event(event_id)?.auto_hidden)
        void readEvent(event_id);
    },
  });

export function useSuspendedEventUpdates() {
  const userId = useAuth().user?.id;
  useEffect(() => (userId ? watchSuspendedEvents(userId) : undefined), [userId]);
}
