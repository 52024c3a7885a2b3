/*
 * Queries the geocoder configured in the settings. Without a configured address, or on an HTTP
 * error status, the result is null, whereas a failed fetch rejects.
 */
import { GEOCODER_URL } from '../core/settings/settings';
import type { LocationFix } from './locationService';

/** Asks the map's address service. */
export async function askMap(path: 'search' | 'reverse', query: Record<string, string>) {
  if (!GEOCODER_URL) return null;
  const address = `${GEOCODER_URL}/${path}?${new URLSearchParams({ ...query, format: 'json' })}`;
  const answer = await fetch(address, { headers: { Accept: 'application/json' } });
  return answer.ok ? answer.json() : null;
}

export async function searchMap(text: string): Promise<LocationFix | null> {
  // Null and an empty result list both leave `first` undefined.
  const [first] = (await askMap('search', { q: text, limit: '1' })) ?? [];
  return first ? { lat: Number(first.lat), lon: Number(first.lon) } : null;
}
