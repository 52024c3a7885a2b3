import { GeoUtils } from '../../core/geo';
import { categoryOfInterest } from '../../core/text/interest';
import type { PresentPerson } from '../../data/events/night/presence';

/** Differences in distance below this value are ignored when sorting. */
const SAME_LOCATION_KM = 0.1;

type OptionalLatLon = { lat: number; lon: number } | null;

/** Returns the common interests in the order of `otherInterests`. */
export function sharedInterests(otherInterests: readonly string[], ownInterests: readonly string[]) {
  const keys = ownInterests.map(categoryOfInterest);
  return otherInterests.filter((interest) => keys.includes(categoryOfInterest(interest)));
}

/** Sorts people by distance, then by the number of common interests. */
export function sortPresentPeople(
  people: readonly PresentPerson[],
  position: OptionalLatLon,
  interests: readonly string[],
): PresentPerson[] {
  const distanceTo = ({ lat, lon }: PresentPerson) =>
    position && lat !== null && lon !== null
      ? GeoUtils.getDistance(position.lat, position.lon, lat, lon)
      : null;
  return people
    .map((person) => ({
      person,
      km: distanceTo(person),
      shared: sharedInterests(person.interests, interests).length,
    }))
    .sort((a, b) => {
      const distanceDifference = a.km === null || b.km === null ? 0 : a.km - b.km;
      return Math.abs(distanceDifference) > SAME_LOCATION_KM ? distanceDifference : b.shared - a.shared;
    })
    .map(({ person }) => person);
}
