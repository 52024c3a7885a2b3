import { LocationService } from '../device/place/locationService';
import type { PostForm } from './form';

/** Shorter words find anything. */
export const SHORTEST = 4;

type Venue = Pick<PostForm, 'address' | 'city'>;

/** What the map is asked for. A city alone would place the event at its centre, far from the door. */
export function venueText({ address, city }: Venue) {
  const [venue, town] = [address.trim(), city.trim()];
  return venue && town ? `${venue}, ${town}` : venue;
}

/** Whether enough is typed to look for it. */
export const canLocate = ({ address }: Venue) => address.trim().length >= SHORTEST;

export async function locateVenue(venue: Venue) {
  if (!canLocate(venue)) return null;
  const found = await LocationService.geocode(venueText(venue));
  return found && Number.isFinite(found.lat) && Number.isFinite(found.lon) ? found : null;
}
