import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import { EmptyState } from '../../ui/EmptyState';
import { HostActivityList, useHostActivity } from './HostActivityList';

export function LiveActivityTab({ eventId }: { eventId: string }) {
  const activity = useHostActivity(eventId);
  useEventBroadcasts(eventId, 'counts', activity.activities.reload);
  return (
    <HostActivityList
      activity={activity}
      empty={
        <EmptyState
          icon="activity"
          title="No activity yet."
          message="Share your event to get the vibe going!"
        />
      }
    />
  );
}
