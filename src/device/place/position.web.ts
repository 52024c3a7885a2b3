import type { FoundSpot } from '../../core/geo';
import type { LocationFix } from './locationService';
import type { Place } from './position';

const found = ({ coords }: GeolocationPosition): FoundSpot => ({
  lat: coords.latitude,
  lon: coords.longitude,
  offKm: coords.accuracy / 1000,
});

export const isSwitchedOff = async () => false;
/** Browsers don't ask again. */
export const hasSaidNo = async () => false;

export async function positionAllowed() {
  const permission = await navigator.permissions?.query({ name: 'geolocation' });
  return permission?.state === 'granted';
}

/** The browser asks for the permission when it is open; null when it is refused. */
export const readPosition = () =>
  new Promise<FoundSpot | null>((resolve) => {
    if (!navigator.geolocation) return resolve(null);
    navigator.geolocation.getCurrentPosition(
      (position) => resolve(found(position)),
      () => resolve(null),
      { timeout: 15_000, maximumAge: 60_000 },
    );
  });

/** As exactly as the device can tell; null when it may not be read. Raises when it can't be found. */
export const readExactPosition = () =>
  new Promise<FoundSpot | null>((resolve, reject) => {
    if (!navigator.geolocation) return reject(new Error('no position here'));
    navigator.geolocation.getCurrentPosition(
      (position) => resolve(found(position)),
      (error) => (error.code === error.PERMISSION_DENIED ? resolve(null) : reject(error)),
      { enableHighAccuracy: true, timeout: 15_000 },
    );
  });

/** Browsers know no addresses; the map's address service does. */
const map = () => import('./mapSearch');

export const findAddress = async (address: string) => (await map()).searchMap(address);

export async function findPlace({ lat, lon }: LocationFix): Promise<Place | null> {
  const { askMap } = await map();
  const address = (await askMap('reverse', { lat: String(lat), lon: String(lon) }))?.address;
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
