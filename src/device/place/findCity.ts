import type { LatLon } from '../../core/geo';
import { TOWNS } from '../../core/towns';
import { searchGeocoder } from './geocoder';

/** Where a city is, by the name that somebody typed; null when nobody knows. */
export async function locateCity(name: string): Promise<LatLon | null> {
  const lowerCaseName = name.trim().toLowerCase();
  const town = TOWNS.find((knownTown) => knownTown.name.toLowerCase() === lowerCaseName);
  return town ?? searchGeocoder(name).catch(() => null);
}
