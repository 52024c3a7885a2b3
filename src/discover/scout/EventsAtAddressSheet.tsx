import { useState } from 'react';
import { pluralize } from '../../core/text/numbers';
import { type MapMarker, type ScoutFilter, ScoutManager } from '../../data/events/feeds/scoutManager';
import { useRead } from '../../data/kit/useRead';
import type { Event } from '../../data/records';
import { readEventList } from '../../eventkit/eventReads';
import { useIsEventListed } from '../../eventkit/eventStore';
import { venueNameOf } from '../../eventkit/eventText';
import { ListStates } from '../../ui/ListStates';
import { Sheet } from '../../ui/overlay/Sheet';
import { ScoutEventRow } from './ScoutEventRow';

/** Large enough for a venue with two entrances. */
const VENUE_RADIUS_KM = 0.05;
const MAX_EVENTS = 100;

interface Props {
  mark: MapMarker;
  filter: ScoutFilter;
  onNavigateToEvent: (event: Event) => void;
  onClose: () => void;
}

/** Lists all events at one address. */
export function EventsAtAddressSheet({ mark, filter, onNavigateToEvent, onClose }: Props) {
  const [addressFilter] = useState({
    category: filter.category,
    crewOnly: filter.crewOnly,
    from: mark,
    radiusKm: VENUE_RADIUS_KM,
  });
  const { state, value, reload } = useRead(`${mark.lat} ${mark.lon}`, () =>
    readEventList(
      () => ScoutManager.fetchPage(addressFilter, 0, MAX_EVENTS),
      ({ events }) => events,
    ),
  );
  const read = value?.events ?? [];
  const events = read
    .filter(useIsEventListed())
    .sort((a, b) => String(a.event_date).localeCompare(String(b.event_date)));
  const total = value ? value.total - read.length + events.length : mark.total;
  return (
    <Sheet
      title={(events[0] && venueNameOf(events[0])) || 'At this address'}
      caption={pluralize(total, 'event')}
      maxHeight={0.7}
      padded={false}
      onClose={onClose}
    >
      <ListStates state={state} empty="Nothing is on here any more." label="These events" onRetry={reload}>
        {events.map((event) => (
          <ScoutEventRow key={event.id} event={event} from={null} onPress={onNavigateToEvent} />
        ))}
      </ListStates>
    </Sheet>
  );
}
