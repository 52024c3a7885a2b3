/*
 * Calls the lookup function of a test backend over HTTP and compares its answers with what is left
 * in app.lookups, the table of stored responses. One backend serves all tests, so stored
 * responses, the request queue and the quotas carry over from test to test; the tests of the
 * limits therefore empty those tables first. Some tests use SQL to reach a state that requests
 * alone would reach slowly. The last one needs no backend and passes a small time series straight
 * to dailyForecast.
 */
import { startBackend, type TestBackend } from '../../server/testing';
import { dailyForecast } from '../functions/lookup/forecast';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startBackend();
}, 60_000);
afterAll(() => backend.stop());

const lookUp = async (path: string) => {
  const response = await fetch(`${backend.url}/functions/v1/lookup${path}`);
  // The body is parsed for error statuses too, so a refusal must also be JSON.
  return { status: response.status, body: await response.json() };
};

test('looks up a place once for all users, whatever the spelling', async () => {
  const spot = expect.objectContaining({ lat: '-26.2041', lon: '28.0473' });
  const both = await Promise.all([lookUp('/search?q=Joburg'), lookUp('/search?q=%20joburg ')]);
  expect(both.map(({ body }) => body)).toEqual([[spot], [spot]]);
  // Overwrites all stored responses with a marker. The third spelling returns the marker, so its
  // answer came from the table and not from the geocoder.
  await backend.sql(`update app.lookups set response = '[{"lat": "1"}]'`);
  expect((await lookUp('/search?q=JOBURG')).body).toEqual([{ lat: '1' }]);
});

test('reverse geocoding returns a name without caching the position', async () => {
  expect((await lookUp('/reverse?lat=-26.2&lon=28.05')).body.address).toMatchObject({ country_code: 'za' });
  expect(await backend.sql(`select query from app.lookups where query like '%lat=%'`)).toEqual([]);
});

test('queues geocoder requests one second apart and rejects a long queue', async () => {
  await backend.sql(`delete from app.lookup_schedule`);
  const waits: (number | null)[] = [];
  for (let index = 0; index < 12; index++) {
    // Reserves a slot without sending a request. Call n waits about n × 1100 ms minus the time the
    // loop has taken: roughly 1100 for waits[1] and 7700 for waits[7], which leaves some room
    // above the checked 900 and 7000. Null means that the queue is full.
    const started = `select start_lookup('places', '1100 milliseconds', gen_random_uuid(), null) as wait_ms`;
    waits.push((await backend.sql(started))[0].wait_ms);
  }
  expect(waits[0]).toBeLessThanOrEqual(0);
  expect(waits[1]).toBeGreaterThan(900);
  expect(waits[7]).toBeGreaterThan(7000);
  expect(waits.slice(-2)).toEqual([null, null]);
  // Searching and reverse geocoding share the queue that was just filled. Durban must not be
  // stored yet, or it would be answered without queueing.
  expect(await lookUp('/search?q=Durban')).toMatchObject({ status: 503 });
  expect(await lookUp('/reverse?lat=-29.8&lon=31')).toMatchObject({ status: 503 });
});

test('one computer can neither fill the queue nor send more than 20 lookups a minute', async () => {
  await backend.sql(`delete from app.lookup_schedule; delete from app.quotas`);
  const lookUpFrom = async (headers: Record<string, string>, place: string) =>
    (await fetch(`${backend.url}/functions/v1/lookup/search?q=${place}`, { headers })).status;
  const attacker = { 'cf-connecting-ip': '41.0.0.1' };
  const flood = await Promise.all(Array.from({ length: 10 }, (_, n) => lookUpFrom(attacker, `flood ${n}`)));
  expect(flood.filter((status) => status === 200)).toHaveLength(5);
  // Users on the same mobile network have their own limit, an invented token doesn't.
  const { token } = await backend.person('same_network');
  expect(await lookUpFrom({ ...attacker, authorization: `Bearer ${token}` }, 'member')).toBe(200);

  const useUp = `update app.quotas set since = since - interval '6 seconds', amount = 20 where resource like 'lookups%'`;
  await backend.sql(useUp);
  expect(await lookUpFrom(attacker, 'late')).toBe(503);
  expect(await lookUpFrom({ ...attacker, authorization: 'Bearer made.up.token' }, 'late')).toBe(503);
  // The limit follows cf-connecting-ip: the second address changes nothing in x-forwarded-for, but
  // is accepted as cf-connecting-ip below.
  expect(await lookUpFrom({ ...attacker, 'x-forwarded-for': '41.0.0.2' }, 'late')).toBe(503);
  expect(await lookUpFrom(attacker, 'flood 0')).toBe(200); // cached
  expect(await lookUpFrom({ 'cf-connecting-ip': '41.0.0.2' }, 'late')).toBe(200);
}, 30_000);

test("returns the daily weather in the app's format", async () => {
  const day = new Date().toISOString().slice(0, 10);
  const { body } = await lookUp(`/v1/forecast?latitude=-26.2041&longitude=28.0473&start_date=${day}`);
  expect(body.daily).toMatchObject({ time: [day], temperature_2m_max: [expect.any(Number)] });
  expect((await lookUp('/v1/forecast?latitude=-26.2&longitude=28&start_date=2099-01-01')).body).toEqual({
    daily: { time: [] },
  });
  expect((await lookUp('/v1/forecast?latitude=x')).status).toBe(400);
  const sizes = await backend.sql(
    `select max(length(response::text)) as longest from app.lookups where service = 'weather'`,
  );
  expect(sizes[0].longest).toBeLessThan(4000);
});

test('members can’t write to the shared cache', async () => {
  const { client } = await backend.person('sipho');
  const storeResponse = await client.rpc('store_lookup', {
    p_service: 'search',
    p_query: 'q=x',
    p_response: [],
  });
  const started = await client.rpc('start_lookup', {
    p_service: 'search',
    p_pause: '1 second',
    p_user_id: null,
    p_ip: null,
  });
  // 42501 is Postgres's code for insufficient privilege. A misspelled function would give another
  // code.
  expect([storeResponse.error?.code, started.error?.code]).toEqual(['42501', '42501']);
});

test('a day in South Africa starts at 22:00 UTC and shows its worst weather', () => {
  const entry = (time: string, air_temperature: number, symbol_code: string, rain?: number) => ({
    time,
    data: {
      instant: { details: { air_temperature, wind_speed: 5 } },
      next_6_hours: {
        summary: { symbol_code },
        details: { air_temperature_max: air_temperature + 2, probability_of_precipitation: rain },
      },
    },
  });
  const timeseries = [
    entry('2027-03-06T18:00:00Z', 40, 'heavyrainandthunder', 99),
    entry('2027-03-06T22:00:00Z', 14, 'clearsky_night'),
    entry('2027-03-07T12:00:00Z', 26, 'lightrainshowers_day', 55.5),
    entry('2027-03-07T18:00:00Z', 20, 'partlycloudy_night', 10),
    entry('2027-03-07T22:00:00Z', 3, 'fog'),
  ];
  // The day runs from 22:00 UTC on 6 March, included, to 22:00 UTC on 7 March, excluded, so 40 and
  // 3 degrees don't count. Of the three entries left, the maximum is 26 + 2 = 28, the missing rain
  // value is skipped, and the wind of 5 m/s becomes 5 × 3.6 = 18 km/h.
  expect(dailyForecast({ properties: { timeseries } }, '2027-03-07').daily).toEqual({
    time: ['2027-03-07'],
    weather_code: [80],
    temperature_2m_max: [28],
    temperature_2m_min: [14],
    precipitation_probability_max: [55.5],
    windspeed_10m_max: [18],
  });
});
