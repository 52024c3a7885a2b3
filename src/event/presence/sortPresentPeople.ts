import { GeoUtils } from '../../core/geo';
import { interestKey } from '../../core/text/interest';
import type { PresentPerson } from '../../data/events/night/presence';

/** Differences in distance below this value are ignored when sorting. */
const SAME_LOCATION_KM = 0.1;

type OptionalLatLon = { lat: number; lon: number } | null;

/** Returns the common interests in the order of the first list. */
export function sharedInterests(theirs: readonly string[], mine: readonly string[]) {
  const keys = mine.map(interestKey);
  return theirs.filter((interest) => keys.includes(interestKey(interest)));
}

/** Sorts people by distance, then by the number of common interests. */
export function sortPresentPeople(
  people: readonly PresentPerson[],
  here: OptionalLatLon,
  interests: readonly string[],
): PresentPerson[] {
  const away = ({ lat, lon }: PresentPerson) =>
    here && lat !== null && lon !== null ? GeoUtils.getDistance(here.lat, here.lon, lat, lon) : null;
  return people
    .map((person) => ({
      person,
      km: away(person),
      shared: sharedInterests(person.interests, interests).length,
    }))
    .sort((a, b) => {
      const farther = a.km === null || b.km === null ? 0 : a.km - b.km;
      return Math.abs(farther) > SAME_LOCATION_KM ? farther : b.shared - a.shared;
    })
    .map(({ person }) => person);
}
