import type { LocationFix } from './locationService';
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

export async function findAddress(text: string): Promise<LocationFix | null> {
  const [first] = await (await location()).geocodeAsync(text);
  return first ? { lat: first.latitude, lon: first.longitude } : null;
}

export interface Place {
  streetNumber?: string | null;
  street?: string | null;
  city?: string | null;
  region?: string | null;
  isoCountryCode?: string | null;
}

export async function findPlace({ lat, lon }: LocationFix): Promise<Place | null> {
  const [first] = await (await location()).reverseGeocodeAsync({ latitude: lat, longitude: lon });
  return first ?? null;
}
