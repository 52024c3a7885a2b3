import type { GeolocationPosition } from '@maplibre/maplibre-react-native';
import { type FoundSpot, spotInCountry } from '../../core/geo';
import { PLATFORM } from '../../core/settings/platform';
import { storage } from '../../core/store/storage';
import { withTimeout } from '../../core/withTimeout';
import { outing } from '../outing';
import { isPermitted } from '../permission';
import type { LocationFix } from './locationService';
import { searchMap } from './mapSearch';

const location = () => import('expo-location');

/** As browsers do it: indoors a phone may look for ever, and whoever touches down would wait with it. */
const PATIENCE_MS = 15_000;

/** What an Android phone finds without Google's services: newer ones of Huawei have none, and they may be refused. */
async function findAlone(): Promise<GeolocationPosition> {
  const { LocationManager } = await import('@maplibre/maplibre-react-native');
  let hear: (position: GeolocationPosition) => void = () => {};
  const found = new Promise<GeolocationPosition>((resolve) => {
    let isNew = false;
    hear = (position) => isNew && resolve(position);
    // At once it repeats what it found last time.
    LocationManager.addListener(hear);
    isNew = true;
  });
  return withTimeout(found, PATIENCE_MS, 'The position').finally(() => LocationManager.removeListener(hear));
}

async function find(accuracy: 'Balanced' | 'BestForNavigation'): Promise<FoundSpot> {
  const { Accuracy, enableNetworkProviderAsync, getCurrentPositionAsync, getProviderStatusAsync } =
    await location();
  const look = async () => {
    try {
      // An Android phone asks to switch it on: whoever answers has not left the app.
      if (await isSwitchedOff()) await outing(enableNetworkProviderAsync);
      return await getCurrentPositionAsync({ accuracy: Accuracy[accuracy] });
    } catch (fault) {
      if (PLATFORM !== 'android' || !(await getProviderStatusAsync()).locationServicesEnabled) throw fault;
      return findAlone();
    }
  };
  const { coords } = await withTimeout(look(), PATIENCE_MS, 'The position');
  return { lat: coords.latitude, lon: coords.longitude, offKm: (coords.accuracy ?? 0) / 1000 };
}

/** For all apps: whoever reads it all the same has an Android phone ask to switch it on. */
export async function isSwitchedOff() {
  const { locationServicesEnabled, networkAvailable } = await (await location()).getProviderStatusAsync();
  return !locationServicesEnabled || networkAvailable === false;
}

/** Their last answer: once "Only this time" is over, Android calls it denied as well. */
const SAID_YES = 'position_allowed';

/** Asked once more, an Android phone keeps the second no for good: not even an emergency could ask then. */
export const hasSaidNo = async () =>
  (await (await location()).getForegroundPermissionsAsync()).status === 'denied' &&
  !(await storage.get(SAID_YES));

export const positionAllowed = async () =>
  (await (await location()).getForegroundPermissionsAsync()).granted && !(await isSwitchedOff());

/** Android asks anew whoever has only said yes to a rough position, where an exact one is needed. */
async function ask(isExact = false) {
  const { getForegroundPermissionsAsync, requestForegroundPermissionsAsync } = await location();
  const now = async () => {
    const { granted, android } = await getForegroundPermissionsAsync();
    return { granted: granted && !(isExact && android?.accuracy === 'coarse') };
  };
  const isAllowed = await isPermitted(now, requestForegroundPermissionsAsync);
  // Whoever keeps to a rough position has said yes as well.
  const hasSaidYes = isAllowed || (await getForegroundPermissionsAsync()).granted;
  await (hasSaidYes ? storage.set(SAID_YES, '1') : storage.remove(SAID_YES));
  return isAllowed;
}

/** Asks for the permission when it is open; null when it is refused. */
export const readPosition = async (): Promise<FoundSpot | null> => ((await ask()) ? find('Balanced') : null);

/** As exactly as the device can tell; null when it may not be read. Raises when it can't be found. */
export const readExactPosition = async (): Promise<FoundSpot | null> =>
  (await ask(true)) ? find('BestForNavigation') : null;

/** What the device does not know, or may not tell, the map's address service may. */
export async function findAddress(text: string): Promise<LocationFix | null> {
  const [first] = await (await location()).geocodeAsync(text).catch(() => []);
  return spotInCountry({ lat: first?.latitude, lon: first?.longitude }) ?? searchMap(text);
}

export interface Place {
  streetNumber?: string | null;
  street?: string | null;
  /** The part of the town. */
  district?: string | null;
  city?: string | null;
  region?: string | null;
  isoCountryCode?: string | null;
}

export async function findPlace({ lat, lon }: LocationFix): Promise<Place | null> {
  const [first] = await (await location()).reverseGeocodeAsync({ latitude: lat, longitude: lon });
  return first ?? null;
}
