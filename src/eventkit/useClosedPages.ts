import { useEffect } from 'react';
import { ownNotices } from '../data/notifications/ownNotices';
import { useAuth } from '../shell/session/useAuth';
import { eventStore } from './eventStore';
import { readEvent } from './reads';

/**
 * Of an event that is held back its guests hear no change but by their notices: where it has moved to meanwhile, a page or
 * ticket that stands open says with the notice.
 */
export const watchClosedPages = (userId: string) =>
  ownNotices.watch(userId, {
    onRow({ event_id, data }, isNew) {
      const isClosed = isNew && (data as { is_page_closed?: boolean } | null)?.is_page_closed;
      if (!isClosed || !event_id) return;
      const { answer, performs } = eventStore.marks(event_id);
      // Nobody else can read it. A page that was opened meanwhile knows what stands on a ticket alone, and no answer.
      if (answer === 'going' || answer === 'maybe' || performs || eventStore.event(event_id)?.auto_hidden)
        void readEvent(event_id);
    },
  });

export function useClosedPages() {
  const userId = useAuth().user?.id;
  useEffect(() => (userId ? watchClosedPages(userId) : undefined), [userId]);
}
