import type { EventSection } from '../../shell/slots';
import { Section } from '../../ui/section/Section';
import { EventFollowButton } from './EventFollowButton';

/** Hearing of an event without going there. */
export default function EventFollow({ event, isSport }: EventSection) {
  return (
    <Section
      title="Notify me about"
      icon="bell"
      invitation={isSport ? 'Goals, results and fixtures' : 'Lineup and announcements'}
      isUsed={false}
      quietEnd={<EventFollowButton eventId={event.id} isSport={isSport} />}
    />
  );
}
