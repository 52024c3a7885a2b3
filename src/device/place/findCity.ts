import type { Spot } from '../../core/geo';
import { TOWNS } from '../../core/towns';
import { searchMap } from './mapSearch';

/** Where a city is, by the name that somebody typed; null when nobody knows. */
export async function findCity(name: string): Promise<Spot | null> {
  const wanted = name.trim().toLowerCase();
  const town = TOWNS.find((one) => one.name.toLowerCase() === wanted);
  return town ?? searchMap(name).catch(() => null);
}
