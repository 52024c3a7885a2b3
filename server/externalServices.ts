/*
 * Answers requests for outside data from fixed tables, from arithmetic on the date and latitude,
 * and from the app's own events. Exchange rates and places are constants, and the weather is
 * computed anew for each request. Streets are the one part with state: a town is drawn from the
 * venues in the database, and the tile requests share it until the tile description is requested
 * again.
 */
import { Hono } from 'hono';
import type { Database } from './database';
import { mockMusicRoutes } from './music';
import { createStreetTiles } from './streetTiles';

/** Rand to other currencies; approximate values for development. */
const EXCHANGE_RATES = {
  ZAR: 1,
  USD: 0.055,
  EUR: 0.051,
  GBP: 0.043,
  BWP: 0.75,
  NAD: 1,
  MZN: 3.5,
  ZWL: 17.7,
  NGN: 85,
  KES: 7.1,
  GHS: 0.85,
  AUD: 0.084,
  CAD: 0.076,
  INR: 4.7,
  CNY: 0.4,
  JPY: 8.3,
  AED: 0.2,
  CHF: 0.049,
  BRL: 0.3,
  LSL: 1,
  SZL: 1,
  ZMW: 1.5,
  TZS: 143,
  UGX: 203,
  ETB: 7,
  EGP: 2.7,
  MAD: 0.55,
};

/**
 * Alternative names are separated by `|` and must be lower case, because the search text is
 * lowered before comparing. The first name is the one that answers show. Order matters: a search
 * takes the first entry that matches, so "Rosebank, Cape Town" finds Sandton.
 */
const PLACES: [names: string, lat: number, lon: number][] = [
  ['soweto|orlando|vilakazi', -26.2485, 27.854],
  ['sandton|rosebank', -26.1076, 28.0567],
  ['maboneng|braamfontein|newtown|johannesburg|joburg|jozi', -26.2041, 28.0473],
  ['pretoria|tshwane|hatfield', -25.7479, 28.2293],
  ['cape town|woodstock|kaapstad', -33.9249, 18.4241],
  ['stellenbosch', -33.9321, 18.8602],
  ['durban|ethekwini|umhlanga', -29.8587, 31.0218],
  ['gqeberha|port elizabeth', -33.9608, 25.6022],
  ['bloemfontein|mangaung', -29.0852, 26.1596],
  ['polokwane', -23.9045, 29.4689],
  ['mbombela|nelspruit', -25.4745, 30.9703],
  ['kimberley', -28.7282, 24.7499],
  ['east london', -33.0153, 27.9116],
];

const HOUR_MS = 3_600_000;
/**
 * The weather route looks for "rain" in these names to choose between a high and a low probability
 * of rain.
 */
const WEATHER_SYMBOLS = [
  'clearsky_day',
  'fair_day',
  'partlycloudy_day',
  'cloudy',
  'lightrain',
  'rainshowers_day',
  'rainandthunder',
];

/** Returns a small number derived from a text, so that a day and place always have the same weather. */
const stableNumberOf = (text: string) =>
  [...text].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) % 9973, 7);

/**
 * Mocks exchange rates, geocoding, weather, music and streets, so that development and tests need no
 * internet.
 */
export function mockServiceRoutes(database: Database) {
  const routes = new Hono();
  routes.route('/music', mockMusicRoutes());
  routes.get('/rates/v6/latest/:base', (context) =>
    context.json({ result: 'success', base_code: context.req.param('base'), rates: EXCHANGE_RATES }),
  );
  routes.get('/geocode/search', (context) => {
    const searchText = (context.req.query('q') ?? '').toLowerCase();
    const city = PLACES.find(([names]) => names.split('|').some((name) => searchText.includes(name)));
    // No match, which includes a missing or empty `q`, gives an empty list instead of an error.
    if (!city) return context.json([]);
    const [name, lat, lon] = city;
    return context.json([
      { lat: String(lat), lon: String(lon), display_name: `${name.split('|')[0]}, South Africa` },
    ]);
  });
  routes.get('/geocode/reverse', (context) => {
    const [lat, lon] = ['lat', 'lon'].map((name) => Number(context.req.query(name)));
    const away = ([, placeLat, placeLon]: (typeof PLACES)[number]) =>
      Math.hypot(placeLat - lat, placeLon - lon);
    // Compares distances in plain degrees, which is enough to tell these cities apart. A tie keeps
    // the earlier entry, and so does a missing coordinate: it becomes NaN, every comparison is
    // false and the first entry stays. The name is then capitalised word by word, so "cape town"
    // becomes "Cape Town".
    const [names] = PLACES.reduce((nearest, city) => (away(city) < away(nearest) ? city : nearest));
    const city = names.split('|')[0].replace(/\b[a-z]/g, (letter) => letter.toUpperCase());
    return context.json({ address: { city, country: 'South Africa', country_code: 'za' } });
  });
  routes.get('/weather/complete', (context) => {
    const today = new Date().setUTCHours(0, 0, 0, 0);
    // 40 steps of six hours cover ten days from midnight UTC today.
    const timeseries = Array.from({ length: 40 }, (_, index) => {
      const time = new Date(today + index * 6 * HOUR_MS).toISOString();
      // Just the date and the rounded latitude go in, so the four steps of a day share one number
      // and thus the same weather. For 104, the symbol is 104 % 7 = 6, `rainandthunder`, the
      // maximum 21 + 8 = 29, the minimum 11 + 0 = 11 and the probability of rain 60 + 34 = 94.
      const chance = stableNumberOf(`${time.slice(0, 10)}${Math.round(Number(context.req.query('lat')))}`);
      const symbol_code = WEATHER_SYMBOLS[chance % WEATHER_SYMBOLS.length];
      const details = {
        air_temperature_max: 21 + (chance % 12),
        air_temperature_min: 11 + (chance % 8),
        probability_of_precipitation: /rain/.test(symbol_code) ? 60 + (chance % 35) : chance % 25,
      };
      // As all values come from the same number, this temperature of 16 to 19 stays above the
      // day's minimum and below its maximum.
      const instant = { details: { air_temperature: 16 + (chance % 4), wind_speed: 2 + (chance % 6) } };
      return { time, data: { instant, next_6_hours: { summary: { symbol_code }, details } } };
    });
    return context.json({ type: 'Feature', properties: { timeseries } });
  });
  const draw = async () => {
    const { rows } = await database.pool.query(
      `select distinct on (venue_name) coalesce(venue_name, title) as name, lat, lon from public.events
       where lat is not null order by venue_name limit 300`,
    );
    return createStreetTiles(rows);
  };
  // Holds the promise rather than its result, so that tile requests arriving together wait for one
  // drawing instead of each querying the database.
  let town: ReturnType<typeof draw> | undefined;
  routes.get('/streets', (context) => {
    // Draws again on each request for the description, so that events added since then appear on
    // the map.
    town = draw();
    const tiles = [`${new URL(context.req.url).origin}/outside/streets/{z}/{x}/{y}`];
    return context.json({ tiles, maxzoom: 14, attribution: '© Stand-in streets' });
  });
  routes.get('/streets/:z/:x/:y', async (context) => {
    // A client may ask for tiles without having fetched the description first, for example after a
    // restart of the server.
    town ??= draw();
    const [z, x, y] = ['z', 'x', 'y'].map((name) => Number(context.req.param(name)));
    const tile = (await town)(z, x, y);
    return context.body(tile.slice().buffer, 200, { 'content-type': 'application/vnd.mapbox-vector-tile' });
  });
  return routes;
}
