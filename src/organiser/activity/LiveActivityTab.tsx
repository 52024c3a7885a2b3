/*
 * Lists the activity at one event and reloads it on broadcasts about that event's counts.
 */
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import { EmptyState } from '../../ui/EmptyState';
import { HostActivityList, useHostActivity } from './HostActivityList';

interface Props {
  eventId: string;
  onRefresh: () => void;
}

export function LiveActivityTab({ eventId, onRefresh }: Props) {
  const activity = useHostActivity(eventId);
  // The hook is called in this component and not inside the list, because the subscription needs
  // its reload.
  useEventBroadcasts(eventId, 'counts', activity.activities.reload);
  return (
    <HostActivityList
      activity={activity}
      onRefresh={onRefresh}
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
