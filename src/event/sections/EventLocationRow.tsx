import { useDistanceText } from '../../device/place/lastPosition';
import { searchInMaps } from '../../device/place/openMaps';
import { mapSearchTextOf, venueAndCityOf, venueNameOf } from '../../eventkit/eventText';
import { Text } from '../../ui/Text';
import type { EventPageProps } from '../useEventPage';
import { FactRow } from './FactRow';

/** Keeps a number and its unit on one line. */
const NBSP = '\u00a0';

/** Shows the venue, its city and the distance. A tap opens the map. */
export function EventLocationRow({ page: { event } }: EventPageProps) {
  const distance = useDistanceText(event).replace(' ', NBSP);
  const location = venueAndCityOf(event);
  if (!location) return null;
  const name = venueNameOf(event) || location;
  // Addresses usually contain the city already.
  const city = location === name ? '' : event.city?.trim();
  const caption = [city, distance].filter(Boolean).join(' · ');
  const find = mapSearchTextOf(event);
  return (
    <FactRow
      icon="map-pin"
      title={name}
      endIcon="navigation"
      label={[location, distance].filter(Boolean).join(' · ')}
      onPress={find ? () => void searchInMaps(find) : undefined}
    >
      {!!caption && <Text variant="caption">{caption}</Text>}
    </FactRow>
  );
}
