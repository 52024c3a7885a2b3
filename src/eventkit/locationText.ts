import type { Event } from '../data/records';
import { useAuth } from '../shell/session/useAuth';
import { venueAndCityOf, venueNameOf } from './eventText';

export type LocatedEvent = Partial<Pick<Event, 'venue_name' | 'address' | 'city'>>;

const normalizeCity = (text: string | null | undefined) => text?.trim().toLowerCase() ?? '';

/** The city of an event, where it isn't the viewer's own and the place doesn't name it anyway; else empty. */
export function useCityIfElsewhere(event: LocatedEvent) {
  const ownCity = normalizeCity(useAuth().profile?.city);
  const city = normalizeCity(event.city);
  return !city || city === ownCity || normalizeCity(venueNameOf(event)).includes(city)
    ? ''
    : (event.city?.trim() ?? '');
}

/** The same with the place, for ears. */
export const useLocationText = (event: LocatedEvent) =>
  venueAndCityOf({ ...event, city: useCityIfElsewhere(event) });
