import type { LatLon } from '../../core/geo';
import { TOWNS } from '../../core/towns';
import { searchGeocoder } from './geocoder';

/** Returns the coordinates of a city by its typed name, or null if it isn't found. */
export async function locateCity(name: string): Promise<LatLon | null> {
  const lowerCaseName = name.trim().toLowerCase();
  const town = TOWNS.find((knownTown) => knownTown.name.toLowerCase() === lowerCaseName);
  return town ?? searchGeocoder(name).catch(() => null);
}
