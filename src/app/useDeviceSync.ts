import { useEffect } from 'react';
import { refetchEventListeners } from '../data/events/eventBroadcasts';
import { DeviceSync, EVENT_STATUS_TOPIC } from '../data/kit/deviceSync';
import { readViewerEventStates } from '../eventkit/eventReads';
import { eventStore } from '../eventkit/eventStore';
import { useAuth } from '../shell/session/useAuth';

/** What the person does on another device shows here from the same moment on, and what they do here shows there. */
export function useDeviceSync() {
  const userId = useAuth().user?.id;
  useEffect(() => {
    if (!userId) return;
    const endWatch = DeviceSync.watch(({ about, id }) => {
      if (about !== EVENT_STATUS_TOPIC || !eventStore.event(id)) return;
      void readViewerEventStates([id], userId);
      // Where they wait for a place stands with the places.
      refetchEventListeners(id, 'places');
    });
    const leave = DeviceSync.join(userId);
    return () => {
      endWatch();
      leave();
    };
  }, [userId]);
}
