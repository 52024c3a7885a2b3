/*
 * Connects news about an event's counts to the list of what people did there.
 */
import { useEventNews } from '../../eventkit/useEventNews';
import { EmptyState } from '../../ui/EmptyState';
import { ActivityList, useActivity } from './ActivityList';

/** What people do at one event, as they do it. */
export function LiveFeedTab({ eventId }: { eventId: string }) {
  const activity = useActivity(eventId);
  // Reloads with the filter currently chosen, since the hook holds the filter beside the rows.
  useEventNews(eventId, 'counts', activity.deeds.reload);
  return (
    <ActivityList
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
