/** A time step of MET Norway's forecast, with the fields used here. */
interface ForecastEntry {
  time: string;
  data: {
    instant: { details: { air_temperature?: number; wind_speed?: number } };
    next_1_hours?: ForecastPeriod;
    next_6_hours?: ForecastPeriod;
    next_12_hours?: ForecastPeriod;
  };
}
interface ForecastPeriod {
  summary?: { symbol_code?: string };
  details?: {
    air_temperature_max?: number;
    air_temperature_min?: number;
    probability_of_precipitation?: number;
  };
}
export type MetForecast = { properties?: { timeseries?: ForecastEntry[] } };

/** Maps MET Norway's symbols to the WMO weather codes used by the app. The first match wins. */
const WMO_CODES: [RegExp, number][] = [
  [/thunder/, 95],
  [/^heavysnowshowers|^snowshowers/, 86],
  [/snowshowers/, 85],
  [/^heavysnow/, 75],
  [/^snow/, 73],
  [/snow/, 71],
  [/sleet/, 67],
  [/^heavyrainshowers/, 82],
  [/^rainshowers/, 81],
  [/rainshowers/, 80],
  [/^heavyrain/, 65],
  [/^rain/, 63],
  [/rain/, 61],
  [/fog/, 45],
  [/^cloudy/, 3],
  [/partlycloudy/, 2],
  [/fair/, 1],
];
const wmoCodeOf = (symbol: string) => WMO_CODES.find(([pattern]) => pattern.test(symbol))?.[1] ?? 0;

/** South Africa has no daylight saving time. */
const UTC_OFFSET_MS = 2 * 3_600_000;
const localDay = (time: string) => new Date(Date.parse(time) + UTC_OFFSET_MS).toISOString().slice(0, 10);
const localHour = (time: string) => new Date(Date.parse(time) + UTC_OFFSET_MS).getUTCHours();

const definedNumbers = (values: (number | undefined)[]) => values.filter((value) => value !== undefined);

/**
 * Returns the weather of one day in the app's format, without `time` if the forecast doesn't cover that day.
 */
export function dailyForecast({ properties }: MetForecast, day: string) {
  const entries = (properties?.timeseries ?? []).filter(({ time }) => localDay(time) === day);
  // Later days have one entry every six hours, whose minimum and maximum cover the hours between.
  const periods = entries
    .filter(({ time }) => localHour(time) <= 18)
    .flatMap(({ data }) => (data.next_6_hours?.details ? [data.next_6_hours.details] : []));
  const temperatures = definedNumbers([
    ...entries.map(({ data }) => data.instant.details.air_temperature),
    ...periods.flatMap((details) => [details.air_temperature_max, details.air_temperature_min]),
  ]);
  if (!temperatures.length) return { daily: { time: [] } };
  const codes = entries.map(({ data }) =>
    wmoCodeOf((data.next_1_hours ?? data.next_6_hours)?.summary?.symbol_code ?? ''),
  );
  const chances = definedNumbers(periods.map((details) => details.probability_of_precipitation));
  const winds = definedNumbers(entries.map(({ data }) => data.instant.details.wind_speed));
  return {
    daily: {
      time: [day],
      weather_code: [Math.max(...codes)],
      temperature_2m_max: [Math.max(...temperatures)],
      temperature_2m_min: [Math.min(...temperatures)],
      precipitation_probability_max: [chances.length ? Math.max(...chances) : null],
      // Converts m/s to km/h.
      windspeed_10m_max: [winds.length ? Math.max(...winds) * 3.6 : null],
    },
  };
}

export type DailyForecast = ReturnType<typeof dailyForecast>;

export function forecastByDay(forecast: MetForecast) {
  const days = new Set(forecast.properties?.timeseries?.map(({ time }) => localDay(time)));
  return [...days].map((day) => dailyForecast(forecast, day));
}
