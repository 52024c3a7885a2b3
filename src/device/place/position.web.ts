import type { DeviceLocation } from '../../core/geo';
import type { LocationFix } from './locationService';
import type { PostalAddress } from './position';

const spotOfPosition = ({ coords }: GeolocationPosition): DeviceLocation => ({
  lat: coords.latitude,
  lon: coords.longitude,
  offKm: coords.accuracy / 1000,
});

export const isLocationSwitchedOff = async () => false;
/** Returns false: browsers remember a refusal themselves and don't prompt again. */
export const hasDeniedLocation = async () => false;

export async function isPositionAllowed() {
  const permission = await navigator.permissions?.query({ name: 'geolocation' });
  return permission?.state === 'granted';
}

/**
 * Reads the position; the browser requests the permission if it is undecided. Returns null if it is refused.
 */
export const readPosition = () =>
  new Promise<DeviceLocation | null>((resolve) => {
    if (!navigator.geolocation) return resolve(null);
    navigator.geolocation.getCurrentPosition(
      (position) => resolve(spotOfPosition(position)),
      () => resolve(null),
      { timeout: 15_000, maximumAge: 60_000 },
    );
  });

/**
 * Reads the position as exactly as possible. Returns null if the permission is missing; throws if no position
 * is found.
 */
export const readExactPosition = () =>
  new Promise<DeviceLocation | null>((resolve, reject) => {
    if (!navigator.geolocation) return reject(new Error('no position here'));
    navigator.geolocation.getCurrentPosition(
      (position) => resolve(spotOfPosition(position)),
      (error) => (error.code === error.PERMISSION_DENIED ? resolve(null) : reject(error)),
      { enableHighAccuracy: true, timeout: 15_000 },
    );
  });

/** Loads the online geocoder, since browsers have none of their own. */
const loadGeocoder = () => import('./geocoder');

export const lookUpCoordinates = async (address: string) => (await loadGeocoder()).searchGeocoder(address);

export async function lookUpAddress({ lat, lon }: LocationFix): Promise<PostalAddress | null> {
  const { fetchGeocoder } = await loadGeocoder();
  const address = (await fetchGeocoder('reverse', { lat: String(lat), lon: String(lon) }))?.address;
  if (!address) return null;
  return {
    streetNumber: address.house_number,
    street: address.road,
    district: address.suburb ?? address.neighbourhood,
    city: address.city ?? address.town ?? address.village,
    region: address.state,
    isoCountryCode: address.country_code?.toUpperCase(),
  };
}
