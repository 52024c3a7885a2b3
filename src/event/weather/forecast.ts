import { lookupHeaders } from '../../core/backend/lookupHeaders';
import { abortAfter } from '../../core/backend/requestTimeout';
import { WEATHER_URL } from '../../core/settings/settings';
import { DAY_MS, HOUR_MS, instantAt, localDay } from '../../core/time/time';
import type { Event } from '../../data/records';
import { searchGeocoder } from '../../device/place/geocoder';
import { getWeatherInfo } from './weatherCodes';

/** Weather of one day at one location, in °C, percent and km/h. */
export interface Forecast {
  date: string;
  code: number;
  label: string;
  icon: string;
  tempMax: number;
  tempMin: number;
  rainChance: number | null;
  wind: number | null;
}

type ForecastLocation = { lat: number; lon: number };
type ForecastEvent = Pick<Event, 'event_date' | 'lat' | 'lon' | 'venue_name' | 'city'>;

const MAX_DAYS_AHEAD = 16;
const DAILY_VARIABLES =
  'weather_code,temperature_2m_max,temperature_2m_min,precipitation_probability_max,windspeed_10m_max';

const isNumber = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);
const whole = (value: unknown) => (isNumber(value) ? Math.round(value) : null);
const toCoordinate = (value: unknown) =>
  value === null || value === undefined || value === '' ? Number.NaN : Number(value);

/** Returns the date to request ("YYYY-MM-DD"), or null if it is out of the forecast's range. */
export function forecastDayOf(date: string | null | undefined, now: Date): string | null {
  const day = instantAt(date ?? localDay(now));
  const today = instantAt(localDay(now));
  if (!day || !today) return null;
  const daysAhead = (day.getTime() - today.getTime()) / DAY_MS;
  return daysAhead >= 0 && daysAhead <= MAX_DAYS_AHEAD ? localDay(day) : null;
}

/** `fetch` has no timeout of its own, and other callers share this request. */
const REQUEST_TIMEOUT_MS = 15_000;

async function requestForecast({ lat, lon }: ForecastLocation, day: string): Promise<Forecast | null> {
  const query = new URLSearchParams({
    latitude: String(lat),
    longitude: String(lon),
    daily: DAILY_VARIABLES,
    timezone: 'auto',
    start_date: day,
    end_date: day,
  });
  const url = `${WEATHER_URL}/v1/forecast?${query}`;
  const headers = await lookupHeaders(url);
  const response = await abortAfter(REQUEST_TIMEOUT_MS, (signal) => fetch(url, { headers, signal }));
  const daily = response.ok ? (await response.json()).daily : null;
  if (!daily?.time?.length) return null;
  const first = (name: string) => daily[name]?.[0];
  const [tempMax, tempMin] = [whole(first('temperature_2m_max')), whole(first('temperature_2m_min'))];
  if (tempMax === null || tempMin === null) return null;
  const code = Number(first('weather_code'));
  const rainChance = first('precipitation_probability_max');
  return {
    date: day,
    code,
    ...getWeatherInfo(code),
    tempMax,
    tempMin,
    rainChance: isNumber(rainChance) ? rainChance : null,
    wind: whole(first('windspeed_10m_max')),
  };
}

/** Caches responses for one hour. Failed requests are removed. */
const forecastCache = new Map<string, { askedAt: number; response: Promise<Forecast | null> }>();

function cachedForecastOf(location: ForecastLocation, day: string) {
  for (const [key, { askedAt }] of forecastCache)
    if (Date.now() - askedAt > HOUR_MS) forecastCache.delete(key);
  const key = `${location.lat} ${location.lon} ${day}`;
  const cached = forecastCache.get(key);
  if (cached) return cached.response;
  const response = requestForecast(location, day).catch(() => null);
  forecastCache.set(key, { askedAt: Date.now(), response });
  void response.then((forecast) => forecast ?? forecastCache.delete(key));
  return response;
}

export const WeatherService = {
  /** Returns the forecast, or null if there is none or the request fails. */
  async getForecast(lat: unknown, lon: unknown, date?: string | null): Promise<Forecast | null> {
    const location = { lat: toCoordinate(lat), lon: toCoordinate(lon) };
    const day = forecastDayOf(date, new Date());
    if (!WEATHER_URL || !day || Number.isNaN(location.lat) || Number.isNaN(location.lon)) return null;
    return cachedForecastOf(location, day);
  },
};

/** Geocoded locations by search text. */
const geocodeCache = new Map<string, Promise<ForecastLocation | null>>();

/** Looks up the coordinates of a place by its name. Returns null if it isn't found. */
export function geocodeVenue(text: string): Promise<ForecastLocation | null> {
  if (!text) return Promise.resolve(null);
  const cached = geocodeCache.get(text);
  if (cached) return cached;
  const response = searchGeocoder(text).catch(() => null);
  geocodeCache.set(text, response);
  void response.then((location) => location ?? geocodeCache.delete(text));
  return response;
}

/** Reads the forecast for the first day and the location of an event. */
export async function readEventForecast({
  event_date,
  lat,
  lon,
  venue_name,
  city,
}: ForecastEvent): Promise<Forecast | null> {
  if (!WEATHER_URL || !event_date || !forecastDayOf(event_date, new Date())) return null;
  const location =
    lat && lon ? { lat, lon } : await geocodeVenue([venue_name, city].filter(Boolean).join(', '));
  return location && WeatherService.getForecast(location.lat, location.lon, event_date);
}
