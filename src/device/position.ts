import type { FoundSpot } from '../core/geo';
import { withTimeout } from '../core/withTimeout';
import type { LocationFix } from './locationService';
import { searchMap } from './mapSearch';
import { outing } from './outing';

const location = () => import('expo-location');

/** As browsers do it: indoors a phone may look for ever, and whoever touches down would wait with it. */
const PATIENCE_MS = 15_000;

async function find(accuracy: 'Balanced' | 'BestForNavigation'): Promise<FoundSpot> {
  const { Accuracy, getCurrentPositionAsync } = await location();
  const looking = getCurrentPositionAsync({ accuracy: Accuracy[accuracy] });
  const { coords } = await withTimeout(looking, PATIENCE_MS, 'The position');
  return { lat: coords.latitude, lon: coords.longitude, offKm: (coords.accuracy ?? 0) / 1000 };
}

export const positionAllowed = async () =>
  (await (await location()).getForegroundPermissionsAsync()).status === 'granted';

/** Asks for the permission when it is open; null when it is refused. */
export async function readPosition(): Promise<FoundSpot | null> {
  const { requestForegroundPermissionsAsync } = await location();
  if ((await outing(requestForegroundPermissionsAsync)).status !== 'granted') return null;
  return find('Balanced');
}

/** As exactly as the device can tell; null when it may not be read. Raises when it can't be found. */
export async function readExactPosition(): Promise<FoundSpot | null> {
  const { requestForegroundPermissionsAsync } = await location();
  if ((await outing(requestForegroundPermissionsAsync)).status !== 'granted') return null;
  return find('BestForNavigation');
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
