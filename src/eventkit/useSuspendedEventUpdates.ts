import { useEffect } from 'react';
import { ownNotifications } from '../data/notifications/ownNotifications';
import { useAuth } from '../shell/session/useAuth';
import { readEvent } from './eventReads';
import { eventStore } from './eventStore';

/**
 * Refetches a suspended event when the user is notified of a change. There are no live updates for such
 * events.
 */
export const watchSuspendedEvents = (userId: string) =>
  ownNotifications.watch(userId, {
    onRow({ event_id, data }, isNew) {
      const isClosed = isNew && (data as { is_page_closed?: boolean } | null)?.is_page_closed;
      if (!isClosed || !event_id) return;
      const { rsvp, performs } = eventStore.viewerStatus(event_id);
      // Only people with a ticket can read a suspended event. If it was opened after the suspension, the RSVP
      // isn't known here.
      if (rsvp === 'going' || rsvp === 'maybe' || performs || eventStore.event(event_id)?.auto_hidden)
        void readEvent(event_id);
    },
  });

export function useSuspendedEventUpdates() {
  const userId = useAuth().user?.id;
  useEffect(() => (userId ? watchSuspendedEvents(userId) : undefined), [userId]);
}
