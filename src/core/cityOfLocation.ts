import { MAX_LENGTHS } from './text/limits';
import { TOWNS } from './towns';

/**
 * Returns the city that a typed location names: "Johannesburg" for "Maboneng, Johannesburg, South Africa".
 * Without a known town it is the old city, because the city decides which events come first.
 */
export function cityOfLocation(location: string | null | undefined, oldCity?: string | null) {
  const parts = (location ?? '')
    .split(',')
    .map((part) => part.trim())
    .filter(Boolean);
  if (!parts.length) return null;
  const towns = parts.map((part) => TOWNS.find(({ name }) => name.toLowerCase() === part.toLowerCase()));
  const city = towns.findLast(Boolean)?.name ?? (oldCity || parts[0]);
  return city.slice(0, MAX_LENGTHS['profiles.city']);
}
