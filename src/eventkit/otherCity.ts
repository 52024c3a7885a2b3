import type { Event } from '../data/records';
import { useAuth } from '../shell/session/useAuth';
import { placeAndCity, placeName } from './eventText';

export type Placed = Partial<Pick<Event, 'venue_name' | 'address' | 'city'>>;

const plain = (words: string | null | undefined) => words?.trim().toLowerCase() ?? '';

/** The city of an event, where it isn't the viewer's own and the place doesn't name it anyway; else empty. */
export function useOtherCity(event: Placed) {
  const own = plain(useAuth().profile?.city);
  const city = plain(event.city);
  return !city || city === own || plain(placeName(event)).includes(city) ? '' : (event.city?.trim() ?? '');
}

/** The same with the place, for ears. */
export const usePlaceText = (event: Placed) => placeAndCity({ ...event, city: useOtherCity(event) });
