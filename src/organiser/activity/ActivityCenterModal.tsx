import { HostActivity } from '../../data/events/hostActivity';
import { useRead } from '../../data/kit/useRead';
import type { DoorProps } from '../../shell/doors';
import { EmptyState } from '../../ui/EmptyState';
import { Sheet } from '../../ui/overlay/Sheet';
import { ActivityList, useActivity } from './ActivityList';

/** What reached the signed-in host lately: who followed them, and what people did at their events. */
export default function ActivityCenterModal({ onClose }: DoorProps<'activityCenter'>) {
  const activity = useActivity();
  const fresh = useRead('new activity', HostActivity.readNew);
  return (
    <Sheet
      title="Activity Center"
      caption={fresh.value || undefined}
      scroll={false}
      padded={false}
      onClose={onClose}
    >
      <ActivityList
        activity={activity}
        empty={
          <EmptyState
            icon="bell"
            title="Your kingdom is quiet..."
            message="When people vibe, echo, or RSVP to your events — it appears here."
          />
        }
      />
    </Sheet>
  );
}
