import { useNow } from '../../core/hooks/useMinute';
import { WEATHER_URL } from '../../core/settings/settings';
import { useRead } from '../../data/kit/useRead';
import type { Event } from '../../data/records';
import { forecastDayOf, readEventForecast } from './forecast';

/** Returns the forecast for an event. Components on the same page share one request. */
export function useForecast(event: Event) {
  const { event_date, lat, lon, venue_name, city } = event;
  const cacheKey = [event_date, lat, lon, venue_name, city].join('|');
  const { state, value = null } = useRead(cacheKey, () => readEventForecast(event));
  const isAvailable = useNow((now) => !!WEATHER_URL && !!event_date && !!forecastDayOf(event_date, now));
  return { forecast: value, isReading: isAvailable && state === 'loading' && !value };
}
