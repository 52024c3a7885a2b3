import { lookupHeaders } from '../../core/backend/lookupHeaders';
import { abortAfter } from '../../core/backend/requestTimeout';
import { GeoUtils, latLonInCountry } from '../../core/geo';
import { PLATFORM } from '../../core/settings/platform';
import { GEOCODER_URL } from '../../core/settings/settings';
import { storage } from '../../core/store/storage';
import type { LocationFix } from './locationService';

const CACHE_KEY = '@zuzez_geocode_cache_v1';
/** Aborts a request if no response starts within this time. */
const REQUEST_TIMEOUT_MS = 15_000;
/** The public geocoder allows one request per second. */
const REQUEST_INTERVAL_MS = 1100;

// Browsers set the User-Agent header themselves.
const HEADERS: Record<string, string> =
  PLATFORM === 'web'
    ? { Accept: 'application/json' }
    : { Accept: 'application/json', 'User-Agent': 'DavOrozo/1.0' };

let nextRequestAt = 0;

async function waitForRateLimit() {
  const now = performance.now();
  const startAt = Math.max(now, nextRequestAt);
  nextRequestAt = startAt + REQUEST_INTERVAL_MS;
  if (startAt > now) await new Promise((resolve) => setTimeout(resolve, startAt - now));
}

/** Sends a request to the geocoder, respecting its rate limit. */
export async function fetchGeocoder(
  path: 'search' | 'reverse',
  query: Record<string, string>,
  signal?: AbortSignal,
) {
  if (!GEOCODER_URL) return null;
  await waitForRateLimit();
  if (signal?.aborted) return null;
  const url = `${GEOCODER_URL}/${path}?${new URLSearchParams({ ...query, format: 'json' })}`;
  const headers = { ...HEADERS, ...(await lookupHeaders(url)) };
  const response = await abortAfter(
    REQUEST_TIMEOUT_MS,
    (requestSignal) => fetch(url, { headers, signal: requestSignal }),
    signal,
  );
  return response.ok ? response.json() : null;
}

export async function searchGeocoder(text: string, signal?: AbortSignal): Promise<LocationFix | null> {
  const results = await fetchGeocoder('search', { q: text, limit: '1', countrycodes: 'za' }, signal);
  return Array.isArray(results) ? latLonInCountry(results[0]) : null;
}

const geocodeCache = new Map<string, LocationFix>();
let loading: Promise<void> | null = null;

async function loadSavedCache() {
  const text = await storage.get(CACHE_KEY);
  if (text === null) return;
  try {
    for (const [address, savedValue] of Object.entries(JSON.parse(text) as Record<string, LocationFix>)) {
      const spot = latLonInCountry(savedValue);
      if (spot && !geocodeCache.has(address)) geocodeCache.set(address, spot);
    }
  } catch {
    console.warn('Failed to load geocode cache');
  }
}

/** Loads the cached results of earlier sessions, once. */
export function loadGeocodeCache() {
  loading ??= loadSavedCache();
  return loading;
}

export async function saveGeocodeCache() {
  if (!(await storage.setJson(CACHE_KEY, Object.fromEntries(geocodeCache))))
    console.warn('Failed to save geocode cache');
}

/**
 * Returns the coordinates of an address and caches them permanently. Null if nothing is found or the request
 * was aborted.
 */
export async function geocodeAddress(address: string, signal?: AbortSignal): Promise<LocationFix | null> {
  if (!address) return null;
  await loadGeocodeCache();
  const cached = geocodeCache.get(address);
  if (cached) return cached;
  const spot = await searchGeocoder(address, signal).catch(() => null);
  if (!spot) return null;
  geocodeCache.set(address, spot);
  await saveGeocodeCache();
  return spot;
}

type Degrees = number | string;

/** Returns the distance in kilometres. Also accepts coordinates as strings. */
export const haversineDist = (lat1: Degrees, lon1: Degrees, lat2: Degrees, lon2: Degrees) =>
  GeoUtils.getDistance(Number(lat1), Number(lon1), Number(lat2), Number(lon2));
