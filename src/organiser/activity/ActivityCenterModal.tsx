/*
 * Shows the host what people did across their events, in a sheet that leaves scrolling to the list
 * inside it. The list's state is created here and handed down, while the caption comes from a
 * separate read.
 */
import { HostActivity } from '../../data/events/hostActivity';
import { useRead } from '../../data/kit/useRead';
import type { ScreenProps } from '../../shell/screens';
import { EmptyState } from '../../ui/EmptyState';
import { Sheet } from '../../ui/overlay/Sheet';
import { HostActivityList, useHostActivity } from './HostActivityList';

/** Activity of the host's events, and new followers. */
export default function ActivityCenterModal({ onClose }: ScreenProps<'activityCenter'>) {
  // Without an event id the hook reads across all events, and the list picks its host-wide
  // display.
  const activity = useHostActivity();
  // An empty or still absent value becomes undefined, so the sheet gets no caption instead of a
  // blank one.
  const fresh = useRead('new activity', HostActivity.readNew);
  return (
    <Sheet
      title="Activity Center"
      caption={fresh.value || undefined}
      scroll={false}
      padded={false}
      onClose={onClose}
    >
      <HostActivityList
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
