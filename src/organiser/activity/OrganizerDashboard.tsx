import { useState } from 'react';
import { useNow } from '../../core/hooks/useMinute';
import { grouped } from '../../core/text/grouped';
import { checkedIn, type EventCounts } from '../../data/events/eventCounts';
import { isDoorShut } from '../../data/events/eventHours';
import type { EventSection } from '../../shell/slots';
import { Badge } from '../../ui/Badge';
import { Section } from '../../ui/section/Section';
import { DashboardFigures } from './DashboardFigures';

const summary = (counts: EventCounts, isOver: boolean) =>
  `${grouped(counts.going)} going · ${grouped(checkedIn(counts, isOver))} checked in · ${grouped(counts.vibes)} vibes`;

/** How the event is doing, for its author. */
export default function OrganizerDashboard({ event, isOver }: EventSection) {
  const isLive = useNow((now) => !isDoorShut(event, now));
  const [isOpen, setOpen] = useState(false);
  const [known, setKnown] = useState<EventCounts>();
  return (
    <Section
      isPanel
      title="Organizer Dashboard"
      icon="activity"
      invitation={known ? summary(known, isOver) : 'Who comes, who is in, what it brings'}
      isUsed={!!known}
      end={isLive && <Badge count="LIVE" />}
      fold={{ isOpen, onChange: setOpen }}
    >
      <DashboardFigures event={event} isOver={isOver} known={known} onKnown={setKnown} />
    </Section>
  );
}
