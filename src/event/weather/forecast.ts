import { within } from '../../core/backend/patience';
import { WEATHER_URL } from '../../core/settings/settings';
import { DAY, dateAt, HOUR, localDay } from '../../core/time/time';
import type { Event } from '../../data/records';
import { searchMap } from '../../device/place/mapSearch';
import { getWeatherInfo } from './weatherCodes';

/** The weather of one day at one place; degrees Celsius, percent, and kilometres an hour. */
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

type Place = { lat: number; lon: number };
type Subject = Pick<Event, 'event_date' | 'lat' | 'lon' | 'venue_name' | 'city'>;

const DAYS_AHEAD = 16;
const DAILY =
  'weather_code,temperature_2m_max,temperature_2m_min,precipitation_probability_max,windspeed_10m_max';

const isNumber = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);
const whole = (value: unknown) => (isNumber(value) ? Math.round(value) : null);
const coordinate = (value: unknown) =>
  value === null || value === undefined || value === '' ? Number.NaN : Number(value);

/** The day as the forecast takes it, "YYYY-MM-DD"; null when none reaches it. */
export function forecastDay(date: string | null | undefined, now: Date): string | null {
  const day = dateAt(date ?? localDay(now));
  const today = dateAt(localDay(now));
  if (!day || !today) return null;
  const ahead = (day.getTime() - today.getTime()) / DAY;
  return ahead >= 0 && ahead <= DAYS_AHEAD ? localDay(day) : null;
}

/** On a dead line a phone would wait for ever, and so would everybody who asks the same. */
const PATIENCE_MS = 15_000;

async function ask({ lat, lon }: Place, day: string): Promise<Forecast | null> {
  const query = new URLSearchParams({
    latitude: String(lat),
    longitude: String(lon),
    daily: DAILY,
    timezone: 'auto',
    start_date: day,
    end_date: day,
  });
  const answer = await within(PATIENCE_MS, (signal) =>
    fetch(`${WEATHER_URL}/v1/forecast?${query}`, { signal }),
  );
  const daily = answer.ok ? (await answer.json()).daily : null;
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

/** Answers by what was asked, an hour each; what failed is asked again. */
const kept = new Map<string, { askedAt: number; answer: Promise<Forecast | null> }>();

function keptFor(place: Place, day: string) {
  for (const [key, { askedAt }] of kept) if (Date.now() - askedAt > HOUR) kept.delete(key);
  const key = `${place.lat} ${place.lon} ${day}`;
  const known = kept.get(key);
  if (known) return known.answer;
  const answer = ask(place, day).catch(() => null);
  kept.set(key, { askedAt: Date.now(), answer });
  void answer.then((forecast) => forecast ?? kept.delete(key));
  return answer;
}

export const WeatherService = {
  /** Null when the place or the day has no forecast, or none came. */
  async getForecast(lat: unknown, lon: unknown, date?: string | null): Promise<Forecast | null> {
    const place = { lat: coordinate(lat), lon: coordinate(lon) };
    const day = forecastDay(date, new Date());
    if (!WEATHER_URL || !day || Number.isNaN(place.lat) || Number.isNaN(place.lon)) return null;
    return keptFor(place, day);
  },
};

/** Places that were found, by what they are called. */
const found = new Map<string, Promise<Place | null>>();

/** Where a place is that is known by its name alone; null when nobody knows it. */
export function geocodeVenue(text: string): Promise<Place | null> {
  if (!text) return Promise.resolve(null);
  const known = found.get(text);
  if (known) return known;
  const answer = searchMap(text).catch(() => null);
  found.set(text, answer);
  void answer.then((place) => place ?? found.delete(text));
  return answer;
}

/** The weather on the event's first day, where it is. */
export async function eventForecast({
  event_date,
  lat,
  lon,
  venue_name,
  city,
}: Subject): Promise<Forecast | null> {
  if (!WEATHER_URL || !event_date || !forecastDay(event_date, new Date())) return null;
  const place = lat && lon ? { lat, lon } : await geocodeVenue([venue_name, city].filter(Boolean).join(', '));
  return place && WeatherService.getForecast(place.lat, place.lon, event_date);
}
