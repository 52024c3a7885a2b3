import type { Event } from '../data/records';
import { useAuth } from '../shell/session/useAuth';
import { venueAndCityOf, venueNameOf } from './eventText';

export type LocatedEvent = Partial<Pick<Event, 'venue_name' | 'address' | 'city'>>;

const normalizeCity = (text: string | null | undefined) => text?.trim().toLowerCase() ?? '';

/**
 * Returns the event's city if it isn't the viewer's own and isn't part of the venue's name. Otherwise returns
 * an empty string.
 */
export function useCityIfElsewhere(event: LocatedEvent) {
  const ownCity = normalizeCity(useAuth().profile?.city);
  const city = normalizeCity(event.city);
  return !city || city === ownCity || normalizeCity(venueNameOf(event)).includes(city)
    ? ''
    : (event.city?.trim() ?? '');
}

/** Returns the venue, with the city if it isn't the viewer's own. */
export const useLocationText = (event: LocatedEvent) =>
  venueAndCityOf({ ...event, city: useCityIfElsewhere(event) });
