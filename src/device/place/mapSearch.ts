import { within } from '../../core/backend/patience';
import { GeoUtils, spotInCountry } from '../../core/geo';
import { PLATFORM } from '../../core/settings/platform';
import { GEOCODER_URL } from '../../core/settings/settings';
import { storage } from '../../core/store/storage';
import type { LocationFix } from './locationService';

const CACHE_KEY = '@zuzez_geocode_cache_v1';
/** What hasn't begun to answer by then never will. */
const PATIENCE_MS = 15_000;
/** The public service answers one question a second. */
const PAUSE_MS = 1100;

// Browsers say themselves who asks.
const HEADERS: Record<string, string> =
  PLATFORM === 'web'
    ? { Accept: 'application/json' }
    : { Accept: 'application/json', 'User-Agent': 'DavOrozo/1.0' };

let freeAt = 0;

async function inTurn() {
  const now = performance.now();
  const turn = Math.max(now, freeAt);
  freeAt = turn + PAUSE_MS;
  if (turn > now) await new Promise((resolve) => setTimeout(resolve, turn - now));
}

/** Asks the map's address service, one question after the other. */
export async function askMap(
  path: 'search' | 'reverse',
  query: Record<string, string>,
  signal?: AbortSignal,
) {
  if (!GEOCODER_URL) return null;
  await inTurn();
  if (signal?.aborted) return null;
  const address = `${GEOCODER_URL}/${path}?${new URLSearchParams({ ...query, format: 'json' })}`;
  const answer = await within(
    PATIENCE_MS,
    (end) => fetch(address, { headers: HEADERS, signal: end }),
    signal,
  );
  return answer.ok ? answer.json() : null;
}

export async function searchMap(text: string, signal?: AbortSignal): Promise<LocationFix | null> {
  const answer = await askMap('search', { q: text, limit: '1', countrycodes: 'za' }, signal);
  return Array.isArray(answer) ? spotInCountry(answer[0]) : null;
}

const found = new Map<string, LocationFix>();
let loading: Promise<void> | null = null;

async function readCache() {
  const text = await storage.get(CACHE_KEY);
  if (text === null) return;
  try {
    for (const [address, place] of Object.entries(JSON.parse(text) as Record<string, LocationFix>)) {
      const spot = spotInCountry(place);
      if (spot && !found.has(address)) found.set(address, spot);
    }
  } catch {
    console.warn('Failed to load geocode cache');
  }
}

/** Reads once what earlier runs of the app have found. */
export function loadGeocodeCache() {
  loading ??= readCache();
  return loading;
}

export async function saveGeocodeCache() {
  if (!(await storage.setJson(CACHE_KEY, Object.fromEntries(found))))
    console.warn('Failed to save geocode cache');
}

/** Where an address is, kept for good once found; null when nobody knows, or the question was given up. */
export async function geocodeAddress(address: string, signal?: AbortSignal): Promise<LocationFix | null> {
  if (!address) return null;
  await loadGeocodeCache();
  const known = found.get(address);
  if (known) return known;
  const spot = await searchMap(address, signal).catch(() => null);
  if (!spot) return null;
  found.set(address, spot);
  await saveGeocodeCache();
  return spot;
}

type Degrees = number | string;

/** The distance in kilometres, also between positions that came as text. */
export const haversineDist = (lat1: Degrees, lon1: Degrees, lat2: Degrees, lon2: Degrees) =>
  GeoUtils.getDistance(Number(lat1), Number(lon1), Number(lat2), Number(lon2));
