/*
 * Measures a backend on a throwaway database and returns rows of a label and a formatted figure.
 * `measureBackend` copies and fills the database, starts a server for one user and runs the
 * measurements one after another, so that they do not compete for the machine. Reads and the
 * moderation list go through `timeRequest`, which repeats one HTTP request and keeps the median.
 * Row changes are counted instead by subscribed clients while updates are written straight to the
 * database. The server and the database are removed even when a measurement throws.
 */
import { createHash, randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import pg from 'pg';
import { type Cluster, copyDatabase, prepareTemplate, query, ROOT } from '../../server/cluster';
import { categoriesOfInterest } from '../../src/data/events/feeds/categoryFilters';
import { firstEventsPath } from '../../src/data/events/feeds/openingRequests';
import { measureRealtimeMessages } from './messages';
import { measureEventChat } from './room';
import { type BenchServer, startBenchServer } from './serve';
import { measureVotes } from './votes';

/**
 * Each request is repeated this often, and its median is reported, so a slow first run hardly
 * moves the figure.
 */
const RUN_COUNT = 30;
const LISTENER_COUNT = 50;
/**
 * With 50 listeners, 400 changes make 20,000 deliveries to wait for.
 */
const CHANGE_COUNT = 400;
/** An event with 5,000 guests, owned by the requesting user. */
const LARGE_EVENT_ID = createHash('md5').update('event6').digest('hex');
/**
 * PostgreSQL reads 32 hex digits without hyphens as a UUID, so the id can be computed here without
 * a query.
 */
const TALENT_ID = createHash('md5').update('talent1').digest('hex');
const HERE = { lat: -26.2, lon: 28 };
/**
 * Shared by the offers and gigs requests; the "nobody around" case overrides only the two
 * coordinates.
 */
const OFFER_PARAMS = { p_tab: 'Moving Help', p_radius_km: 10, p_lat: HERE.lat, p_lon: HERE.lon, p_limit: 30 };

/**
 * Sorts a copy, so the caller's array keeps its order. An even count gives the upper of the two
 * middle values: [4, 1, 3, 2] gives 3, and 30 runs give the 16th smallest. An empty array gives
 * undefined.
 */
export const median = (numbers: number[]) =>
  [...numbers].sort((a, b) => a - b)[Math.floor(numbers.length / 2)];

/**
 * Runs one request 30 times in sequence and returns the median with the last response's text. A
 * body makes it a POST, no body a GET; an empty object still counts as a body.
 */
async function timeRequest({ url, token, key }: BenchServer, path: string, body?: unknown) {
  const headers = { apikey: key, authorization: `Bearer ${token}`, 'content-type': 'application/json' };
  const times: number[] = [];
  let text = '';
  for (let run = 0; run < RUN_COUNT; run++) {
    const started = performance.now();
    const response = await fetch(`${url}/rest/v1/${path}`, {
      method: body ? 'POST' : 'GET',
      headers,
      ...(body !== undefined && { body: JSON.stringify(body) }),
    });
    // The body is read before the clock stops, so the time covers the transfer and not only the
    // headers.
    text = await response.text();
    times.push(performance.now() - started);
    // One failed response ends the benchmark, since the time of an error would say nothing about
    // the query.
    if (!response.ok) throw new Error(`${path}: ${text.slice(0, 300)}`);
  }
  return { ms: median(times), text };
}

/** Measures the requests of the main screens, for an ordinary user with a full database. */
async function measureReads(server: BenchServer, person: string) {
  // Dates are cut from ISO strings and so are in UTC.
  const today = new Date().toISOString().slice(0, 10);
  // 31 days of 86,400,000 ms each: 10 March gives 10 April.
  const later = new Date(Date.now() + 31 * 86_400_000).toISOString().slice(0, 10);
  const now = new Date().toISOString();
  // Counted back from `now` itself, so the window spans exactly 48 hours.
  const twoDaysAgo = new Date(Date.parse(now) - 2 * 86_400_000).toISOString();
  const author = 'profiles(id,username,avatar_url,vibe_score,is_verified)';
  // Callers append their own filters and order to this path; deleted and cancelled events are
  // already excluded.
  const listed = `rpc/listed_events?select=*,${author}&deleted_at=is.null&status=neq.cancelled`;
  // Each entry is a label, a path below /rest/v1/ and an optional body. Functions without
  // arguments still get {}, which makes `timeRequest` send a POST.
  const calls: [string, string, unknown?][] = [
    ['feed page', `${listed}&order=stands_last,new_since.desc,id&limit=30`],
    // The requests of the static page and of the app at startup.
    ['upcoming', firstEventsPath(today).replace('/rest/v1/', '')],
    ['upcoming, near first', firstEventsPath(today, HERE).replace('/rest/v1/', '')],
    [
      "to one's taste",
      `rpc/events_for_me?select=*,${author}`,
      { p_tastes: ['Music', 'Food'].map(categoriesOfInterest), p_lat: HERE.lat, p_lon: HERE.lon },
    ],
    ['trending nearby', `rpc/popular_around?select=*,${author}`, { p_lat: HERE.lat, p_lon: HERE.lon }],
    ['month', `${listed}&event_date=gte.${today}&event_date=lte.${later}&order=event_date.asc&limit=200`],
    ['search', `rpc/find_events?select=*,${author}&order=vibe_count.desc&limit=30`, { p_text: 'jazz n' }],
    [
      'search, rare word',
      `rpc/find_events?select=*,${author}&order=vibe_count.desc&limit=30`,
      { p_text: '77777' },
    ],
    [
      'search, one of two words nowhere',
      `rpc/find_events?select=*,${author}&order=vibe_count.desc&limit=30`,
      { p_text: 'night zzz' },
    ],
    [
      'search, two letters',
      `rpc/find_events?select=*,${author}&order=vibe_count.desc&limit=30`,
      { p_text: 'rs' },
    ],
    ['search by words', 'rpc/search_events_fts', { search_query: 'jazz night', limit_count: 30 }],
    ['nearby', 'rpc/find_nearby_events', { lat: -26.2, lon: 28.04, radius_km: 10, limit_count: 40 }],
    ['nearby, 50 km', 'rpc/find_nearby_events', { lat: -26.2, lon: 28.04, radius_km: 50, limit_count: 40 }],
    ['days of a month', 'rpc/event_days', { p_month: later }],
    ["a day's events", 'rpc/events_by_time', { p_from: today, p_to: today }],
    ["a month's free events", 'rpc/events_by_time', { p_from: today, p_to: later, p_free: true }],
    ['all around a place', 'rpc/scout_events', { p_lat: -26.2, p_lon: 28.04 }],
    [
      'food within 50 km',
      'rpc/scout_events',
      { p_lat: -26.2, p_lon: 28.04, p_radius_km: 50, p_categories: ['food', 'braai', 'market'] },
    ],
    ['weekends to plan', 'rpc/events_to_plan', { p_from: today, p_to: later, p_lat: -26.2, p_lon: 28.04 }],
    ['map of a city', 'rpc/map_events', { p_south: -26.3, p_west: 27.9, p_north: -26.1, p_east: 28.1 }],
    ['map of the country', 'rpc/map_events', { p_south: -35, p_west: 16, p_north: -22, p_east: 33 }],
    ['people nearby', 'rpc/get_safe_nearby_ravazu', { u_lat: -26.2, u_lon: 28.04, radius_km: 5 }],
    ['people', 'rpc/search_people', {}],
    ['people by name', 'rpc/search_people', { p_query: 'son 77', p_only_names: true }],
    ['people by two letters', 'rpc/search_people', { p_query: 'xq' }],
    ['people by a word that all have', 'rpc/search_people', { p_query: 'person' }],
    ['who was there', 'rpc/who_was_there', { p_from: twoDaysAgo, p_to: now }],
    ['who was at one place', 'rpc/who_was_there', { p_from: twoDaysAgo, p_to: now, p_venue: 'venue 77' }],
    ['who leads', 'rpc/score_board', {}],
    ['who leads this week', 'rpc/score_board', { p_period: 'Weekly' }],
    ["all of one's nights", 'rpc/my_touchdowns', {}],
    ['what badges count', 'rpc/my_badge_counts', {}],
    ['conversation list', 'rpc/get_conversations', { p_limit: 200 }],
    ['crew activity', 'rpc/crew_activity', {}],
    ['crossed paths', 'rpc/get_crossed_paths', { p_user_id: person }],
    ["the feed's people", 'rpc/feed_people', {}],
    ['hot spots', 'rpc/find_popular_spots', { limit_count: 8 }],
    ['rising', 'rpc/get_rising_events', { p_limit: 12 }],
    ['happening now', `rpc/happening_now?select=*,${author}`, {}],
    ['a mood', 'rpc/coming_events', { p_categories: ['music', 'party', 'nightlife', 'rave'] }],
    ['a sport', 'rpc/coming_events', { p_categories: ['sport'], p_sports: ['soccer', 'football'] }],
    [
      'events of each kind',
      'rpc/event_category_counts',
      { p_filters: { all: null, food: ['food', 'braai'] } },
    ],
    ['a page of 5,000 guests', 'rpc/guest_list', { p_event_id: LARGE_EVENT_ID }],
    ['one guest of 5,000', 'rpc/guest_list', { p_event_id: LARGE_EVENT_ID, p_text: 'person_4321' }],
    ['the first faces of 5,000 guests', 'rpc/event_attendees', { p_event_id: LARGE_EVENT_ID, p_limit: 7 }],
    ['a night with 5,000 at the door', 'rpc/event_tonight', { p_event_id: LARGE_EVENT_ID }],
    ['its Touch Downs, for the host', 'rpc/event_touchdowns', {}],
    ["what a host's guests did", 'rpc/host_activity', {}],
    ['who helps around a place', 'rpc/market_offers', OFFER_PARAMS],
    ['who helps, nobody around', 'rpc/market_offers', { ...OFFER_PARAMS, p_lat: -34.9, p_lon: 20 }],
    ['gigs around a place', 'rpc/market_gigs', OFFER_PARAMS],
    ['figures of a poster that 5,000 like', 'rpc/poster_insights', { p_event_id: LARGE_EVENT_ID }],
    ['the people behind them', 'rpc/poster_insights', { p_event_id: LARGE_EVENT_ID, p_with_people: true }],
    ['the best of all talent', 'rpc/search_top_players', { p_limit: 50 }],
    [
      'the best young talent of a city',
      'rpc/search_top_players',
      { p_category: 'music', p_metric: 'awards', p_region: 'soweto', p_max_age: 22, p_limit: 50 },
    ],
    ["a talent's card", `players?select=id,full_name,metrics,current_club:clubs(name)&id=eq.${TALENT_ID}`],
    ['what fans say of them', 'rpc/player_ratings', { p_player_id: TALENT_ID }],
    ['talents by name', 'rpc/find_players', { p_text: 'son 777' }],
    ['offers on an event page, of 10,000', 'rpc/event_missions', { p_phase: 'pre_event' }],
    ["a business's week, of 1,000,000 counts", 'rpc/mission_week', {}],
    ['the next question, of 10,000', 'rpc/next_survey', {}],
    ['own answers', `event_rsvps?select=*&user_id=eq.${person}&limit=100`],
  ];
  const results: [string, string][] = [];
  // Awaited one by one, so no request is slowed by another from this list.
  for (const [name, path, body] of calls) {
    const { ms } = await timeRequest(server, path, body);
    results.push([name, `${ms.toFixed(1)} ms`]);
  }
  return results;
}

/** Measures a moderator's list: 300 cases in one request. */
async function measureModeration(server: BenchServer, person: string): Promise<[string, string]> {
  // Writes the role directly to the database, past the API; null clears it.
  const setRole = (role: string | null) =>
    query(server.databaseUrl, 'update profiles set role = $2 where id = $1', [person, role]);
  // The same user becomes an admin for this one request and loses the role afterwards, so later
  // measurements run as an ordinary user again.
  await setRole('admin');
  const { ms, text } = await timeRequest(server, 'rpc/get_moderation_queue', {});
  await setRole(null);
  return [
    `${JSON.parse(text).length} cases to moderate`,
    `${ms.toFixed(1)} ms, ${Math.round(text.length / 1000)} KB`,
  ];
}

/** Measures how many row changes per second reach all 50 listeners of an event. */
async function measureRowChanges(server: BenchServer) {
  // A fixed id lets the insert, the listeners' filter and the updates name the same row. The row
  // must exist first, because an update that matches nothing announces nothing.
  const event = '00000000-0000-4000-8000-000000000001';
  await query(
    server.databaseUrl,
    `insert into events (id, author_id, title) select $1, id, 'Live' from profiles limit 1 on conflict do nothing`,
    [event],
  );
  // One counter for all listeners, so each change should raise it by 50.
  let receivedCount = 0;
  const clients = await Promise.all(
    Array.from({ length: LISTENER_COUNT }, async (_, index) => {
      const client = server.client();
      // Waits for the subscription to be confirmed, because a change made earlier would not reach
      // this listener and the total would never be met.
      await new Promise<void>((resolve) =>
        client
          .channel(`bench_${index}`)
          .on(
            'postgres_changes',
            { event: 'UPDATE', schema: 'public', table: 'events', filter: `id=eq.${event}` },
            () => {
              receivedCount++;
            },
          )
          .subscribe((status) => status === 'SUBSCRIBED' && resolve()),
      );
      return client;
    }),
  );
  // Connects before the clock starts and uses this one connection for all updates, so connecting
  // is not part of the figure.
  const database = new pg.Client({ connectionString: server.databaseUrl });
  await database.connect();
  const started = performance.now();
  for (let change = 0; change < CHANGE_COUNT; change++) {
    // Writes the loop's number, 0 to 399, so consecutive updates carry different values.
    await database.query('update events set going = $2 where id = $1', [event, change]);
  }
  await database.end();
  // Ends when all 20,000 deliveries are in, or 60 seconds after the first update was begun. After
  // a timeout the rate rests on what did arrive.
  while (receivedCount < CHANGE_COUNT * LISTENER_COUNT && performance.now() - started < 60_000) {
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
  // The time runs from the first update to the last delivery, in steps of about 5 ms. 20,000
  // deliveries in 4 seconds are 400 changes for each listener, or 100 a second.
  const seconds = (performance.now() - started) / 1000;
  // Channels are removed before their connection closes, so these 50 listeners put no load on the
  // measurements that follow.
  await Promise.all(
    clients.map((client) => client.removeAllChannels().then(() => client.realtime.disconnect())),
  );
  return [
    `row changes to ${LISTENER_COUNT} listeners`,
    `${Math.round(receivedCount / LISTENER_COUNT / seconds)} a second`,
  ] as [string, string];
}

/**
 * Returns the rows in the order of the measurements. That order matters: the reads come first,
 * before other measurements add events and actions to the filled database.
 */
export async function measureBackend(cluster: Cluster) {
  // The random suffix keeps two runs from sharing a database. Only lower-case letters, digits and
  // an underscore occur in the name, so it can stand unquoted in the drop statement.
  const name = `bench_${randomBytes(4).toString('hex')}`;
  await copyDatabase(cluster, await prepareTemplate(cluster, 'schema'), name);
  try {
    await query(cluster.url(name), readFileSync(join(ROOT, 'scripts/bench/fill.sql'), 'utf8'));
    // Refreshes the planner's statistics after the bulk fill, so queries are planned for the real
    // row counts. It is a query of its own because PostgreSQL refuses VACUUM inside a transaction
    // block.
    await query(cluster.url(name), 'vacuum analyze');
    // This user makes the requests and is also the one whose role the moderation measurement
    // changes.
    const { rows } = await query(cluster.url(name), `select id from profiles where username = 'person_7'`);
    const server = await startBenchServer(cluster.url(name), rows[0].id);
    try {
      return [
        ...(await measureReads(server, rows[0].id)),
        await measureModeration(server, rows[0].id),
        await measureRowChanges(server),
        ...(await measureEventChat(server)),
        ...(await measureVotes(server)),
        ...(await measureRealtimeMessages(server)),
      ];
    } finally {
      // Stopped before the outer block drops the database that it serves.
      await server.stop();
    }
  } finally {
    // Runs from the `postgres` database, since a connection cannot drop the database it is in.
    // FORCE ends sessions that are still open, which would otherwise block the drop.
    await query(cluster.url('postgres'), `drop database if exists ${name} with (force)`);
  }
}
