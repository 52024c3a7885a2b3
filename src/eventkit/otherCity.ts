import type { Event } from '../data/records';
import { useAuth } from '../shell/session/useAuth';
import { placeAndCity } from './eventText';

type Placed = Partial<Pick<Event, 'venue_name' | 'address' | 'city'>>;

const plain = (city: string | null | undefined) => city?.trim().toLowerCase();

/** The city of an event where it isn't the viewer's own; empty for their own. */
export function useOtherCity({ city }: Placed) {
  const { profile } = useAuth();
  return city && plain(city) !== plain(profile?.city) ? city.trim() : '';
}

/** What its place is called, with the city where that isn't the viewer's own. */
export const usePlaceText = (event: Placed) => placeAndCity({ ...event, city: useOtherCity(event) });
