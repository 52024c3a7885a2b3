import { useEffect } from 'react';
import { renewEventNews } from '../data/events/eventNews';
import { EVENT_MARKS, OwnDevices } from '../data/kit/ownDevices';
import { eventStore } from '../eventkit/eventStore';
import { readOwnMarks } from '../eventkit/reads';
import { useAuth } from '../shell/session/useAuth';

/** What the person does on another device shows here from the same moment on, and what they do here shows there. */
export function useOwnDevices() {
  const userId = useAuth().user?.id;
  useEffect(() => {
    if (!userId) return;
    const endWatch = OwnDevices.watch(({ about, id }) => {
      if (about !== EVENT_MARKS || !eventStore.event(id)) return;
      void readOwnMarks([id], userId);
      // Where they wait for a place stands with the places.
      renewEventNews(id, 'places');
    });
    const leave = OwnDevices.join(userId);
    return () => {
      endWatch();
      leave();
    };
  }, [userId]);
}
