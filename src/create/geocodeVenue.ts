import { LocationService } from '../device/place/locationService';
import type { PostForm } from './postForm';

/** Shorter texts match almost anything. */
export const MIN_VENUE_LENGTH = 4;

type VenueValues = Pick<PostForm, 'address' | 'city'>;

/** Returns the geocoding query. A city alone would return its centre, far from the venue. */
export function venueQuery({ address, city }: VenueValues) {
  const [venue, town] = [address.trim(), city.trim()];
  return venue && town ? `${venue}, ${town}` : venue;
}

/** Returns whether the address is long enough to be geocoded. */
export const canGeocodeVenue = ({ address }: VenueValues) => address.trim().length >= MIN_VENUE_LENGTH;

export async function locateVenue(venue: VenueValues) {
  if (!canGeocodeVenue(venue)) return null;
  const position = await LocationService.geocode(venueQuery(venue));
  return position && Number.isFinite(position.lat) && Number.isFinite(position.lon) ? position : null;
}
