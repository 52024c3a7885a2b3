import { envVar, fetchSignedInUser, jsonResponse, requestAsService, serve } from '../_shared/platform.ts';
import { type DailyForecast, forecastByDay } from './forecast.ts';

const NOMINATIM_URL = 'https://nominatim.openstreetmap.org';
const MET_NORWAY_URL = 'https://api.met.no/weatherapi/locationforecast/2.0';
const TIMEOUT_MS = 8000;
const MAX_QUERY_LENGTH = 200;

interface Service {
  /** Services with the same name share one request queue. */
  name: string;
  /** Maximum age of cached responses, as a Postgres interval. */
  maxAge: string;
  /** Minimum time between two requests to the service, shared by all users; a Postgres interval. */
  pause: string;
  /** Reduces a response to the part that is cached and returned. */
  shorten?: (response: never) => unknown;
  isCached?: boolean;
}
/** OpenStreetMap allows one request per second and requires caching. */
const PLACES: Service = { name: 'places', maxAge: '180 days', pause: '1100 milliseconds' };
/** Reverse geocoding isn't cached, because most requests contain the exact position of a user. */
const POSITIONS: Service = { ...PLACES, isCached: false };
/**
 * MET Norway updates its forecasts hourly and allows 20 requests per second. `shorten` reduces a response
 * from 100 KB to 2 KB.
 */
const WEATHER: Service = {
  name: 'weather',
  maxAge: '1 hour',
  pause: '100 milliseconds',
  shorten: forecastByDay,
};

/** Both services block callers that don't identify themselves. */
const userAgent = () => `DavOrozo/1.0 (${envVar('APP_WEB_URL')}; ${envVar('CONTACT_EMAIL')})`;

class QueueFullError extends Error {}

const inFlight = new Map<string, Promise<unknown>>();

/**
 * Identifies the caller for the limits: the user, or the IP address of a signed-out one. Clients can't set
 * `cf-connecting-ip`, nor the last entry of `x-forwarded-for`.
 */
const identifyCaller = async (caller: Request) => ({
  p_user_id: (caller.headers.has('authorization') && (await fetchSignedInUser(caller))?.id) || null,
  p_ip: caller.headers.get('cf-connecting-ip') ?? caller.headers.get('x-forwarded-for'),
});

async function request(
  caller: Request,
  address: string,
  { name, maxAge, pause, shorten, isCached = true }: Service,
) {
  const lookup = { p_service: name, p_query: address.slice(address.indexOf('?') + 1) };
  const cached =
    isCached &&
    (await requestAsService('POST', '/rest/v1/rpc/cached_lookup', { ...lookup, p_max_age: maxAge }));
  if (cached) return cached;
  const waitMs: number | null = await requestAsService('POST', '/rest/v1/rpc/start_lookup', {
    p_service: name,
    p_pause: pause,
    ...(await identifyCaller(caller)),
  });
  if (waitMs === null) throw new QueueFullError();
  await new Promise((resolve) => setTimeout(resolve, waitMs));
  const response = await fetch(address, {
    headers: { accept: 'application/json', 'user-agent': userAgent() },
    signal: AbortSignal.timeout(TIMEOUT_MS),
  });
  if (!response.ok) throw new Error(`${name} responded with ${response.status}`);
  const data = await response.json();
  const result = shorten ? shorten(data as never) : data;
  if (isCached)
    await requestAsService('POST', '/rest/v1/rpc/store_lookup', { ...lookup, p_response: result });
  return result;
}

/** Shares one request between simultaneous lookups of the same URL. */
function requestOnce(caller: Request, address: string, service: Service) {
  const running = inFlight.get(address) ?? request(caller, address, service);
  inFlight.set(address, running);
  return running.finally(() => inFlight.delete(address));
}

const coordinate = (text: string | null, max: number) => {
  const value = Number(text || Number.NaN);
  return Math.abs(value) <= max ? value : null;
};

async function geocode(caller: Request, query: URLSearchParams) {
  const text = (query.get('q') ?? '').toLowerCase().replace(/\s+/g, ' ').trim();
  if (!text || text.length > MAX_QUERY_LENGTH) return [];
  const search = new URLSearchParams({ q: text, limit: '1', countrycodes: 'za', format: 'json' });
  return requestOnce(caller, `${envVar('GEOCODER_URL') || NOMINATIM_URL}/search?${search}`, PLACES);
}

async function reverseGeocode(caller: Request, lat: number, lon: number) {
  const search = new URLSearchParams({ lat: lat.toFixed(4), lon: lon.toFixed(4), format: 'json' });
  return requestOnce(caller, `${envVar('GEOCODER_URL') || NOMINATIM_URL}/reverse?${search}`, POSITIONS);
}

/**
 * Returns the forecast for a day. Rounds the position to about 1 km, so that nearby users share a cached
 * response.
 */
async function readForecast(caller: Request, lat: number, lon: number, day: string) {
  const search = new URLSearchParams({ lat: lat.toFixed(2), lon: lon.toFixed(2) });
  const days = await requestOnce(
    caller,
    `${envVar('WEATHER_URL') || MET_NORWAY_URL}/complete?${search}`,
    WEATHER,
  );
  return (days as DailyForecast[]).find(({ daily }) => daily.time[0] === day) ?? { daily: { time: [] } };
}

/**
 * Serves /search?q=, /reverse?lat=&lon= and /v1/forecast?latitude=&longitude=&start_date=, with the
 * parameters of the public services.
 */
serve(async (request) => {
  const { pathname, searchParams: query } = new URL(request.url);
  const lat = coordinate(query.get('lat') ?? query.get('latitude'), 90);
  const lon = coordinate(query.get('lon') ?? query.get('longitude'), 180);
  try {
    if (pathname.endsWith('/search')) return jsonResponse(await geocode(request, query));
    if (lat === null || lon === null) return jsonResponse({ error: 'lat and lon are missing' }, 400);
    if (pathname.endsWith('/reverse')) return jsonResponse(await reverseGeocode(request, lat, lon));
    if (pathname.endsWith('/forecast'))
      return jsonResponse(await readForecast(request, lat, lon, query.get('start_date') ?? ''));
    return jsonResponse({ error: 'Unknown lookup' }, 404);
  } catch (error) {
    if (error instanceof QueueFullError)
      return jsonResponse({ error: 'Too many requests at the moment' }, 503);
    throw error;
  }
});
