import { LocationService } from '../device/place/locationService';
import type { PostForm } from './postForm';

/** Shorter words find anything. */
export const MIN_VENUE_LENGTH = 4;

type VenueValues = Pick<PostForm, 'address' | 'city'>;

/** What the map is asked for. A city alone would place the event at its centre, far from the door. */
export function venueQuery({ address, city }: VenueValues) {
  const [venue, town] = [address.trim(), city.trim()];
  return venue && town ? `${venue}, ${town}` : venue;
}

/** Whether enough is typed to look for it. */
export const canGeocodeVenue = ({ address }: VenueValues) => address.trim().length >= MIN_VENUE_LENGTH;

export async function locateVenue(venue: VenueValues) {
  if (!canGeocodeVenue(venue)) return null;
  const position = await LocationService.geocode(venueQuery(venue));
  return position && Number.isFinite(position.lat) && Number.isFinite(position.lon) ? position : null;
}
