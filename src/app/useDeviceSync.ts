import { useEffect } from 'react';
import { refetchEventListeners } from '../data/events/eventBroadcasts';
import { DeviceSync, EVENT_STATUS_TOPIC } from '../data/kit/deviceSync';
import { refreshViewerStatuses } from '../eventkit/eventReads';
import { eventStore } from '../eventkit/eventStore';
import { useAuth } from '../shell/session/useAuth';

/** Syncs the user's changes between their devices while the app is open. */
export function useDeviceSync() {
  const userId = useAuth().user?.id;
  useEffect(() => {
    if (!userId) return;
    const endWatch = DeviceSync.watch(({ about, id }) => {
      if (about !== EVENT_STATUS_TOPIC || !eventStore.event(id)) return;
      void refreshViewerStatuses([id], userId);
      // Waitlist positions are part of the `places` data.
      refetchEventListeners(id, 'places');
    });
    const leave = DeviceSync.join(userId);
    return () => {
      endWatch();
      leave();
    };
  }, [userId]);
}
