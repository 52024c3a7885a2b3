import type { GeolocationPosition } from '@maplibre/maplibre-react-native';
import { type DeviceLocation, latLonInCountry } from '../../core/geo';
import { PLATFORM } from '../../core/settings/platform';
import { storage } from '../../core/store/storage';
import { withTimeout } from '../../core/withTimeout';
import { ensurePermission } from '../permission';
import { withSystemUi } from '../systemUi';
import { searchGeocoder } from './geocoder';
import type { LocationFix } from './locationService';

const location = () => import('expo-location');

/** Maximum time for reading the position. Indoors, GPS may search forever. */
const POSITION_TIMEOUT_MS = 15_000;

/**
 * Reads the position from the system's own provider, for Android phones without Google services, such as
 * newer Huawei models.
 */
async function readPositionWithoutGoogle(): Promise<GeolocationPosition> {
  const { LocationManager } = await import('@maplibre/maplibre-react-native');
  let onPosition: (position: GeolocationPosition) => void = () => {};
  const newPosition = new Promise<GeolocationPosition>((resolve) => {
    let isNew = false;
    onPosition = (position) => isNew && resolve(position);
    // `addListener` first emits the cached position; skip it.
    LocationManager.addListener(onPosition);
    isNew = true;
  });
  return withTimeout(newPosition, POSITION_TIMEOUT_MS, 'The position').finally(() =>
    LocationManager.removeListener(onPosition),
  );
}

async function readGpsPosition(accuracy: 'Balanced' | 'BestForNavigation'): Promise<DeviceLocation> {
  const { Accuracy, enableNetworkProviderAsync, getCurrentPositionAsync, getProviderStatusAsync } =
    await location();
  const readPosition = async () => {
    try {
      // Android shows a system prompt for enabling location. `withSystemUi` keeps the prompt from counting as
      // leaving the app.
      if (await isLocationSwitchedOff()) await withSystemUi(enableNetworkProviderAsync);
      return await getCurrentPositionAsync({ accuracy: Accuracy[accuracy] });
    } catch (error) {
      if (PLATFORM !== 'android' || !(await getProviderStatusAsync()).locationServicesEnabled) throw error;
      return readPositionWithoutGoogle();
    }
  };
  const { coords } = await withTimeout(readPosition(), POSITION_TIMEOUT_MS, 'The position');
  return { lat: coords.latitude, lon: coords.longitude, offKm: (coords.accuracy ?? 0) / 1000 };
}

/**
 * Returns whether location is disabled for the whole device. Android: reading the position in that state
 * opens a system prompt.
 */
export async function isLocationSwitchedOff() {
  const { locationServicesEnabled, networkAvailable } = await (await location()).getProviderStatusAsync();
  return !locationServicesEnabled || networkAvailable === false;
}

/**
 * Storage key that is set once location was allowed. Android reports "denied" after an "Only this time"
 * permission has expired, which isn't a refusal.
 */
const LOCATION_ALLOWED_KEY = 'position_allowed';

/**
 * Returns whether the user refused the location permission. Android: a second refusal is permanent, even for
 * an emergency, so the app must not prompt again by itself.
 */
export const hasDeniedLocation = async () =>
  (await (await location()).getForegroundPermissionsAsync()).status === 'denied' &&
  !(await storage.get(LOCATION_ALLOWED_KEY));

export const isPositionAllowed = async () =>
  (await (await location()).getForegroundPermissionsAsync()).granted && !(await isLocationSwitchedOff());

/**
 * Requests the location permission. Android: asks again if only an approximate position is allowed but an
 * exact one is needed.
 */
async function requestPermission(isExact = false) {
  const { getForegroundPermissionsAsync, requestForegroundPermissionsAsync } = await location();
  const getCurrent = async () => {
    const { granted, android } = await getForegroundPermissionsAsync();
    return { granted: granted && !(isExact && android?.accuracy === 'coarse') };
  };
  const isAllowed = await ensurePermission(getCurrent, requestForegroundPermissionsAsync);
  // An approximate position counts as permission too.
  const hasPermission = isAllowed || (await getForegroundPermissionsAsync()).granted;
  await (hasPermission ? storage.set(LOCATION_ALLOWED_KEY, '1') : storage.remove(LOCATION_ALLOWED_KEY));
  return isAllowed;
}

/** Reads the position, requesting the permission if it is undecided. Returns null if it is refused. */
export const readPosition = async (): Promise<DeviceLocation | null> =>
  (await requestPermission()) ? readGpsPosition('Balanced') : null;

/**
 * Reads the position as exactly as possible. Returns null if the permission is missing; throws if no position
 * is found.
 */
export const readExactPosition = async (): Promise<DeviceLocation | null> =>
  (await requestPermission(true)) ? readGpsPosition('BestForNavigation') : null;

/**
 * Returns the coordinates of an address. Uses the online geocoder if the device finds nothing or lacks the
 * permission.
 */
export async function lookUpCoordinates(text: string): Promise<LocationFix | null> {
  const [first] = await (await location()).geocodeAsync(text).catch(() => []);
  return latLonInCountry({ lat: first?.latitude, lon: first?.longitude }) ?? searchGeocoder(text);
}

export interface PostalAddress {
  streetNumber?: string | null;
  street?: string | null;
  /** District or suburb. */
  district?: string | null;
  city?: string | null;
  region?: string | null;
  isoCountryCode?: string | null;
}

export async function lookUpAddress({ lat, lon }: LocationFix): Promise<PostalAddress | null> {
  const [first] = await (await location()).reverseGeocodeAsync({ latitude: lat, longitude: lon });
  return first ?? null;
}
