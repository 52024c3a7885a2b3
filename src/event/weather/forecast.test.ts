process.env.EXPO_PUBLIC_WEATHER_URL = 'https://weather.example.com';
process.env.EXPO_PUBLIC_GEOCODER_URL = 'https://map.example.com';

const { readEventForecast, forecastDayOf, WeatherService } =
  require('./forecast') as typeof import('./forecast');

const NOW = new Date('2026-03-14T23:30:00Z');
/** In the test's time zone, it is already the 15th. */
const TODAY = '2026-03-15';

const daily = {
  time: [TODAY],
  weather_code: [55],
  temperature_2m_max: [27.5],
  temperature_2m_min: [-1.5],
  precipitation_probability_max: [null],
  windspeed_10m_max: [12.4],
};
let asked: URL[] = [];
let answer: (url: URL) => unknown;

beforeEach(() => {
  jest.useFakeTimers({ now: NOW });
  asked = [];
  answer = (url) => (url.pathname === '/search' ? [{ lat: '-26.2', lon: '28.04' }] : { daily });
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (url) => {
    asked.push(new URL(String(url)));
    return Response.json(answer(asked.at(-1)!));
  });
});
afterEach(() => jest.useRealTimers());

test.each([
  ['2026-03-14', null],
  [TODAY, TODAY],
  ['2026-03-31T18:00', '2026-03-31'],
  ['2026-04-01', null],
  ['soon', null],
  [undefined, TODAY],
])('forecastDayOf(%s) returns %s', (date, day) => expect(forecastDayOf(date, new Date())).toBe(day));

test('caches forecasts for an hour and retries failed requests', async () => {
  answer = () => ({});
  expect(await WeatherService.getForecast(-29.8, '31', TODAY)).toBeNull();
  answer = () => ({ daily });
  const both = await Promise.all([
    WeatherService.getForecast(-29.8, 31, TODAY),
    readEventForecast({ event_date: TODAY, lat: -29.8, lon: 31, venue_name: null, city: null }),
  ]);
  const expected = { label: 'Heavy drizzle', tempMax: 28, tempMin: -1, rainChance: null, wind: 12 };
  expect(both).toEqual([expect.objectContaining(expected), expect.objectContaining(expected)]);
  expect(asked).toHaveLength(2);
  expect(Object.fromEntries(asked[1].searchParams)).toMatchObject({
    latitude: '-29.8',
    start_date: TODAY,
    end_date: TODAY,
  });
  jest.setSystemTime(NOW.getTime() + 3_700_000);
  await WeatherService.getForecast(-29.8, 31, TODAY);
  expect(asked).toHaveLength(3);
});

test('looks up a venue without coordinates once by its name', async () => {
  const yard = { event_date: TODAY, lat: 0, lon: 0, venue_name: 'The Yard', city: 'Durban' };
  expect(await readEventForecast(yard)).toMatchObject({ tempMax: 28 });
  await readEventForecast(yard);
  expect(asked.map(({ pathname }) => pathname)).toEqual(['/search', '/v1/forecast']);
  expect(asked[0].searchParams.get('q')).toBe('The Yard, Durban');
  for (const [lat, lon] of [
    [null, 28],
    ['abc', 28],
  ])
    expect(await WeatherService.getForecast(lat, lon, TODAY)).toBeNull();
  expect(await readEventForecast({ ...yard, venue_name: null, city: null })).toBeNull();
  expect(asked).toHaveLength(2);
});
