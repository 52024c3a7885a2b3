import type { LocationFix } from './locationService';
import { searchMap } from './mapSearch';
import { outing } from './outing';

const location = () => import('expo-location');

export const positionAllowed = async () =>
  (await (await location()).getForegroundPermissionsAsync()).status === 'granted';

/** Asks for the permission when it is open; null when it is refused. */
export async function readPosition(): Promise<LocationFix | null> {
  const { Accuracy, getCurrentPositionAsync, requestForegroundPermissionsAsync } = await location();
  if ((await outing(requestForegroundPermissionsAsync)).status !== 'granted') return null;
  const { coords } = await getCurrentPositionAsync({ accuracy: Accuracy.Balanced });
  return { lat: coords.latitude, lon: coords.longitude };
}

/** As exactly as the device can tell; null when it may not be read. Raises when it can't be found. */
export async function readExactPosition(): Promise<LocationFix | null> {
  const { Accuracy, getCurrentPositionAsync, requestForegroundPermissionsAsync } = await location();
  if ((await outing(requestForegroundPermissionsAsync)).status !== 'granted') return null;
  const { coords } = await getCurrentPositionAsync({ accuracy: Accuracy.BestForNavigation });
  return { lat: coords.latitude, lon: coords.longitude };
}

/** What the device does not know, or may not tell, the map's address service may. */
export async function findAddress(text: string): Promise<LocationFix | null> {
  const [first] = await (await location()).geocodeAsync(text).catch(() => []);
  return first ? { lat: first.latitude, lon: first.longitude } : searchMap(text);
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
