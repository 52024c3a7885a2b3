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

/** As browsers do it: indoors a phone may look for ever, and whoever touches down would wait with it. */
const POSITION_TIMEOUT_MS = 15_000;

/** What an Android phone finds without Google's services: newer ones of Huawei have none, and they may be refused. */
async function readPositionWithoutGoogle(): Promise<GeolocationPosition> {
  const { LocationManager } = await import('@maplibre/maplibre-react-native');
  let onPosition: (position: GeolocationPosition) => void = () => {};
  const newPosition = new Promise<GeolocationPosition>((resolve) => {
    let isNew = false;
    onPosition = (position) => isNew && resolve(position);
    // At once it repeats what it found last time.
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
      // An Android phone asks to switch it on: whoever answers has not left the app.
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

/** For all apps: whoever reads it all the same has an Android phone ask to switch it on. */
export async function isLocationSwitchedOff() {
  const { locationServicesEnabled, networkAvailable } = await (await location()).getProviderStatusAsync();
  return !locationServicesEnabled || networkAvailable === false;
}

/** Their last answer: once "Only this time" is over, Android calls it denied as well. */
const LOCATION_ALLOWED_KEY = 'position_allowed';

/** Asked once more, an Android phone keeps the second no for good: not even an emergency could ask then. */
export const hasDeniedLocation = async () =>
  (await (await location()).getForegroundPermissionsAsync()).status === 'denied' &&
  !(await storage.get(LOCATION_ALLOWED_KEY));

export const isPositionAllowed = async () =>
  (await (await location()).getForegroundPermissionsAsync()).granted && !(await isLocationSwitchedOff());

/** Android asks anew whoever has only said yes to a rough position, where an exact one is needed. */
async function requestPermission(isExact = false) {
  const { getForegroundPermissionsAsync, requestForegroundPermissionsAsync } = await location();
  const now = async () => {
    const { granted, android } = await getForegroundPermissionsAsync();
    return { granted: granted && !(isExact && android?.accuracy === 'coarse') };
  };
  const isAllowed = await ensurePermission(now, requestForegroundPermissionsAsync);
  // Whoever keeps to a rough position has said yes as well.
  const hasSaidYes = isAllowed || (await getForegroundPermissionsAsync()).granted;
  await (hasSaidYes ? storage.set(LOCATION_ALLOWED_KEY, '1') : storage.remove(LOCATION_ALLOWED_KEY));
  return isAllowed;
}

/** Asks for the permission when it is open; null when it is refused. */
export const readPosition = async (): Promise<DeviceLocation | null> =>
  (await requestPermission()) ? readGpsPosition('Balanced') : null;

/** As exactly as the device can tell; null when it may not be read. Raises when it can't be found. */
export const readExactPosition = async (): Promise<DeviceLocation | null> =>
  (await requestPermission(true)) ? readGpsPosition('BestForNavigation') : null;

/** What the device does not know, or may not tell, the map's address service may. */
export async function lookUpCoordinates(text: string): Promise<LocationFix | null> {
  const [first] = await (await location()).geocodeAsync(text).catch(() => []);
  return latLonInCountry({ lat: first?.latitude, lon: first?.longitude }) ?? searchGeocoder(text);
}

export interface PostalAddress {
  streetNumber?: string | null;
  street?: string | null;
  /** The part of the town. */
  district?: string | null;
  city?: string | null;
  region?: string | null;
  isoCountryCode?: string | null;
}

export async function lookUpAddress({ lat, lon }: LocationFix): Promise<PostalAddress | null> {
  const [first] = await (await location()).reverseGeocodeAsync({ latitude: lat, longitude: lon });
  return first ?? null;
}
