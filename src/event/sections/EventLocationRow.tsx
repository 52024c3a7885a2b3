import { useDistance } from '../../device/place/lastPosition';
import { searchInMaps } from '../../device/place/openMaps';
import { mapSearchTextOf, venueAndCityOf, venueNameOf } from '../../eventkit/eventText';
import { Text } from '../../ui/Text';
import type { EventPageProps } from '../useEventPage';
import { FactRow } from './FactRow';

/** A number and its unit stay together. */
const NBSP = '\u00a0';

/** The venue, and below it its city and how far that is. A tap shows it on the map. */
export function EventLocationRow({ page: { event } }: EventPageProps) {
  const distance = useDistance(event).replace(' ', NBSP);
  const location = venueAndCityOf(event);
  if (!location) return null;
  const name = venueNameOf(event) || location;
  // An address mostly names its city itself.
  const city = location === name ? '' : event.city?.trim();
  const below = [city, distance].filter(Boolean).join(' · ');
  const find = mapSearchTextOf(event);
  return (
    <FactRow
      icon="map-pin"
      title={name}
      endIcon="navigation"
      label={[location, distance].filter(Boolean).join(' · ')}
      onPress={find ? () => void searchInMaps(find) : undefined}
    >
      {!!below && <Text variant="caption">{below}</Text>}
    </FactRow>
  );
}
