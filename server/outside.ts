/*
 * Answers, from fixed tables and the local database, the requests that would otherwise go to
 * outside services. Rates, places and weather are worked out in each request without stored state.
 * The street map is the exception: it is drawn from the events in the database and kept in `town`
 * for the tile requests that follow.
 */
import { Hono } from 'hono';
import type { Database } from './database';
import { musicRoutes } from './music';
import { drawStreets } from './streets';

/** Rand against other currencies; close enough to develop with. */
const RATES = {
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
 * The names are lower case and separated by "|"; the first is the one shown in answers. The search
 * takes the first entry that fits, so the order counts.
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

/** A small, steady number out of a text, so that a day and place always get the same weather. */
const steady = (text: string) =>
  [...text].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) % 9973, 7);

/** Stand-ins for exchange rates, geocoding, weather, music and streets: development and tests need no internet. */
export function outsideRoutes(database: Database) {
  const routes = new Hono();
  routes.route('/music', musicRoutes());
  routes.get('/rates/v6/latest/:base', (context) =>
    context.json({ result: 'success', base_code: context.req.param('base'), rates: RATES }),
  );
  routes.get('/geocode/search', (context) => {
    const wanted = (context.req.query('q') ?? '').toLowerCase();
    // The query only has to contain a name: "Orlando West" finds the first entry and is answered
    // as "soweto, South Africa". An empty query contains none and gives an empty list.
    const place = PLACES.find(([names]) => names.split('|').some((name) => wanted.includes(name)));
    if (!place) return context.json([]);
    const [name, lat, lon] = place;
    return context.json([
      { lat: String(lat), lon: String(lon), display_name: `${name.split('|')[0]}, South Africa` },
    ]);
  });
  routes.get('/geocode/reverse', (context) => {
    const [lat, lon] = ['lat', 'lon'].map((name) => Number(context.req.query(name)));
    // Distance in plain degrees, which is enough to rank places that lie far apart.
    const away = ([, placeLat, placeLon]: (typeof PLACES)[number]) =>
      Math.hypot(placeLat - lat, placeLon - lon);
    // There is always a result, however far away the point is. For -26.2, 28.05 the Johannesburg
    // entry is about 0.005 away and the Sandton entry about 0.09, so Johannesburg's entry wins.
    const [names] = PLACES.reduce((nearest, place) => (away(place) < away(nearest) ? place : nearest));
    const city = names.split('|')[0].replace(/\b[a-z]/g, (letter) => letter.toUpperCase());
    return context.json({ address: { city, country: 'South Africa', country_code: 'za' } });
  });
  routes.get('/weather/v1/forecast', (context) => {
    const day = context.req.query('start_date') ?? new Date().toISOString().slice(0, 10);
    // Only the day and the rounded latitude count, so -26.2 and -25.7 share their weather on the
    // same day.
    const chance = steady(`${day}${Math.round(Number(context.req.query('latitude')))}`);
    // All values derive from `chance`, so they stay consistent. A chance of 102 gives index 4 and
    // code 61, a high of 27, a low of 17 and 92 percent rain. The low is at most 18 and the high
    // at least 21, so they never cross.
    const code = [0, 1, 2, 3, 61, 80, 95][chance % 7];
    const daily = {
      time: [day],
      weather_code: [code],
      weathercode: [code],
      temperature_2m_max: [21 + (chance % 12)],
      temperature_2m_min: [11 + (chance % 8)],
      precipitation_probability_max: [code >= 61 ? 60 + (chance % 35) : chance % 25],
      windspeed_10m_max: [6 + (chance % 24)],
    };
    return context.json({ daily });
  });
  const draw = async () => {
    const { rows } = await database.pool.query(
      `select distinct on (venue_name) coalesce(venue_name, title) as name, lat, lon from public.events
       where lat is not null order by venue_name limit 300`,
    );
    return drawStreets(rows);
  };
  // Holds the promise, not the result, so that tile requests arriving together share one query and
  // one drawing.
  let town: ReturnType<typeof draw> | undefined;
  routes.get('/streets', (context) => {
    // Redraws whenever a client asks for the map description, so that events added since then
    // appear.
    town = draw();
    const tiles = [`${new URL(context.req.url).origin}/outside/streets/{z}/{x}/{y}`];
    return context.json({ tiles, maxzoom: 14, attribution: '© Stand-in streets' });
  });
  routes.get('/streets/:z/:x/:y', async (context) => {
    // A client may ask for a tile before anyone has asked for the description.
    town ??= draw();
    const [z, x, y] = ['z', 'x', 'y'].map((name) => Number(context.req.param(name)));
    const tile = (await town)(z, x, y);
    return context.body(tile.slice().buffer, 200, { 'content-type': 'application/vnd.mapbox-vector-tile' });
  });
  return routes;
}
