import { useDistance } from '../../device/place/here';
import { findPlace } from '../../device/place/openPlace';
import { placeAndCity, placeName, placeToFind } from '../../eventkit/eventText';
import { Text } from '../../ui/Text';
import type { OfPage } from '../useEventPage';
import { FactRow } from './FactRow';

/** A number and its unit stay together. */
const NBSP = '\u00a0';

/** The venue, and below it its city and how far that is. A tap shows it on the map. */
export function WhereRow({ page: { event } }: OfPage) {
  const distance = useDistance(event).replace(' ', NBSP);
  const whole = placeAndCity(event);
  if (!whole) return null;
  const name = placeName(event) || whole;
  // An address mostly names its city itself.
  const city = whole === name ? '' : event.city?.trim();
  const below = [city, distance].filter(Boolean).join(' · ');
  const find = placeToFind(event);
  return (
    <FactRow
      icon="map-pin"
      title={name}
      endIcon="navigation"
      label={[whole, distance].filter(Boolean).join(' · ')}
      onPress={find ? () => void findPlace(find) : undefined}
    >
      {!!below && <Text variant="caption">{below}</Text>}
    </FactRow>
  );
}
