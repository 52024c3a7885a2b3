import { useState } from 'react';
import { counted } from '../../core/text/grouped';
import { type MapMark, type ScoutFilter, ScoutManager } from '../../data/events/feeds/scoutManager';
import { useRead } from '../../data/kit/useRead';
import type { Event } from '../../data/records';
import { useStanding } from '../../eventkit/eventStore';
import { placeName } from '../../eventkit/eventText';
import { readListed } from '../../eventkit/reads';
import { ListStates } from '../../ui/ListStates';
import { Sheet } from '../../ui/overlay/Sheet';
import { ScoutRow } from './ScoutRow';

/** Wide enough for a venue with two doors. */
const VENUE_KM = 0.05;
const MOST = 100;

interface Props {
  mark: MapMark;
  filter: ScoutFilter;
  onNavigateToEvent: (event: Event) => void;
  onClose: () => void;
}

/** Everything that is on at one address. */
export function AddressSheet({ mark, filter, onNavigateToEvent, onClose }: Props) {
  const [here] = useState({
    category: filter.category,
    crewOnly: filter.crewOnly,
    from: mark,
    radiusKm: VENUE_KM,
  });
  const { state, value, reload } = useRead(`${mark.lat} ${mark.lon}`, () =>
    readListed(
      () => ScoutManager.fetchPage(here, 0, MOST),
      ({ events }) => events,
    ),
  );
  const read = value?.events ?? [];
  const events = read
    .filter(useStanding())
    .sort((one, other) => String(one.event_date).localeCompare(String(other.event_date)));
  const total = value ? value.total - read.length + events.length : mark.total;
  return (
    <Sheet
      title={(events[0] && placeName(events[0])) || 'At this address'}
      caption={counted(total, 'event')}
      maxHeight={0.7}
      padded={false}
      onClose={onClose}
    >
      <ListStates state={state} empty="Nothing is on here any more." label="These events" onRetry={reload}>
        {events.map((event) => (
          <ScoutRow key={event.id} event={event} from={null} onPress={onNavigateToEvent} />
        ))}
      </ListStates>
    </Sheet>
  );
}
