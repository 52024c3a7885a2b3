import { FollowControls } from '../../eventkit/follow/FollowControls';
import { useEventFollow } from '../../eventkit/follow/useEventFollow';
import type { EventSlotProps } from '../../shell/slots';
import { Section } from '../../ui/section/Section';

/** Lets the user follow updates of an event without going. */
export default function EventFollow({ event, userId, isSport }: EventSlotProps) {
  const follow = useEventFollow({ eventId: event.id, userId: userId ?? '', isSport });
  const [fullText, shortText] = isSport
    ? ['Goals, results and fixtures', 'Goals and results']
    : ['Lineup and announcements', 'Lineup and news'];
  return (
    <Section
      title="Notify me about"
      icon="bell"
      // Use the short text next to two buttons, so that the row keeps its height.
      invitation={follow.isFollowing ? shortText : fullText}
      isUsed={false}
      quietEnd={<FollowControls follow={follow} isSport={isSport} />}
    />
  );
}
