import { MAX_LENGTHS } from '../../core/text/limits';
import { TOWNS } from '../../core/towns';

/** Returns the city that a typed location names: "Johannesburg" for "Maboneng, Johannesburg, South Africa". */
export function cityOfLocation(location: string) {
  const parts = location
    .split(',')
    .map((part) => part.trim())
    .filter(Boolean);
  const towns = parts.map((part) => TOWNS.find(({ name }) => name.toLowerCase() === part.toLowerCase()));
  const city = towns.findLast(Boolean)?.name ?? parts.at(0);
  return city?.slice(0, MAX_LENGTHS['profiles.city']) ?? null;
}
