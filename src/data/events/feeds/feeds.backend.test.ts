import { testBackend, waitUntil } from '../../../core/backend/testing';
import { longDate } from '../../../core/time/dates';
import { addDays, dayOfNight, instantAt, localDay } from '../../../core/time/time';

const world = testBackend();

afterEach(() => jest.restoreAllMocks());

test('opens one live channel per name until it is closed', async () => {
  const { RealtimeManager } = await import('../../kit/realtimeManager');
  const { QueryCache } = await import('../../kit/queryCache');
  const { backend, app } = world;
  const [host, fan] = [await backend.person('host'), await backend.person('fan')];
  const [{ id }] = await backend.sql(
    `insert into events (author_id, title, event_date) values ($1, 'Amapiano night', app.today()) returning id`,
    [host.id],
  );
  await app.signIn(fan);

  const counts: number[] = [];
  const replaced: number[] = [];
  const titles: string[] = [];
  const endFirst = RealtimeManager.subscribeToVibeCount(id, (count) => replaced.push(count));
  RealtimeManager.subscribeToVibeCount(id, (count) => counts.push(count));
  endFirst();
  RealtimeManager.subscribeToEvent(id, (event) => titles.push(event.title));
  await waitUntil(() => {
    const open = app.services.getChannels();
    return open.length === 2 && open.every((channel) => channel.state === 'joined');
  });
  await new Promise((resolve) => setTimeout(resolve, 200));

  QueryCache.set(`event:${id}`, 'old');
  const vibe = { event_id: id, user_id: fan.id };
  await fan.client.from('event_vibes').insert(vibe);
  await waitUntil(() => counts.includes(1));
  await fan.client.from('event_vibes').delete().match(vibe);
  await waitUntil(() => counts.at(-1) === 0);
  await host.client.from('events').update({ title: 'Gqom night' }).eq('id', id);
  await waitUntil(() => titles.includes('Gqom night'));
  expect(QueryCache.getStale(`event:${id}`)).toBeNull();
  expect(replaced).toEqual([]);

  RealtimeManager.removeAll();
  await waitUntil(() => app.services.getChannels().length === 0);
});

test('broadcasts likes as counts and other changes as rows', async () => {
  const { RealtimeManager } = await import('../../kit/realtimeManager');
  const { watchEventCounts } = await import('../watchEventCounts');
  const { backend, app } = world;
  const [host, fan] = [await backend.person('poster'), await backend.person('liker')];
  const [{ id }, { id: suspendedId }] = await backend.sql(
    `insert into events (author_id, title, event_date, auto_hidden, rsvp_tiers)
     values ($1, 'Kwaito night', app.today(), false, $2), ($1, 'Held back', app.today(), true, null) returning id`,
    [host.id, '[{"id":"table","capacity":1}]'],
  );
  await app.signIn(fan);
  const rows: string[] = [];
  const numbers: { id: string; vibe_count: number; full_tiers?: string[] }[] = [];
  RealtimeManager.subscribeToFeed(null, (event) => rows.push(event.title));
  const end = watchEventCounts((events) => numbers.push(...events));
  await waitUntil(() => {
    const open = app.services.getChannels();
    return open.length === 2 && open.every((channel) => channel.state === 'joined');
  });
  await new Promise((resolve) => setTimeout(resolve, 200));

  await backend.sql('insert into event_vibes (event_id, user_id) values ($1, $3), ($2, $3)', [
    suspendedId,
    id,
    fan.id,
  ]);
  await backend.sql('select tell_news()');
  await waitUntil(() => numbers.some((event) => event.id === id && event.vibe_count === 1));
  expect(numbers.some((event) => event.id === suspendedId)).toBe(false);
  await fan.client.rpc('upsert_rsvp_tier', { p_event_id: id, p_user_id: fan.id, p_tier_id: 'table' });
  await waitUntil(() => numbers.some(({ full_tiers }) => full_tiers?.includes('table')));
  expect(rows).toEqual([]);

  // The like that follows must not hide the new title.
  await host.client.from('events').update({ title: 'Gqom night' }).eq('id', id);
  await backend.sql('delete from event_vibes where event_id = $1', [id]);
  await waitUntil(() => rows.length > 0);
  expect(rows).toEqual(['Gqom night']);
  end();
  RealtimeManager.removeAll();
  await waitUntil(() => app.services.getChannels().length === 0);
});

/** Counts the requests that the app sends while `run` is running. */
async function countRequests(run: () => Promise<unknown>) {
  const fetchSpy = jest.spyOn(globalThis, 'fetch');
  await run();
  const addresses = fetchSpy.mock.calls.map(([address]) =>
    String(address instanceof Request ? address.url : address),
  );
  fetchSpy.mockRestore();
  return addresses;
}

const day = (offset = 0) => {
  const date = new Date(Date.now() + offset * 24 * 3_600_000);
  return [date.getFullYear(), date.getMonth() + 1, date.getDate()]
    .map((part) => String(part).padStart(2, '0'))
    .join('-');
};

const weekday = (offset: number) => longDate(day(offset)).split(',')[0];

describe('events', () => {
  let me: Awaited<ReturnType<typeof world.backend.person>>;
  let host: typeof me;
  const ids: Record<string, string> = {};

  beforeAll(async () => {
    const { backend, app } = world;
    await backend.sql('delete from events');
    me = await backend.person('thandi');
    host = await backend.person('dj_sipho');
    const post = async (title: string, values: Record<string, unknown> = {}) => {
      const row: Record<string, unknown> = { author_id: host.id, title, event_date: day(2), ...values };
      const columns = Object.keys(row);
      const [{ id }] = await backend.sql(
        `insert into events (${columns}) values (${columns.map((_, index) => `$${index + 1}`)}) returning id`,
        Object.values(row),
      );
      ids[title] = id;
    };
    await post('Jazz at dusk', { category: 'music', categories: ['jazz'], address: '1 Vilakazi_Street' });
    await post('Pottery', { category: 'art', categories: ['pottery'], age_restriction: 18 });
    await post('Braai', { category: 'food', categories: ['braai'], lat: -26.2, lon: 28.04, city: 'Soweto' });
    await post('Cancelled', { category: 'music', status: 'cancelled' });
    await post('Hidden', { category: 'music', auto_hidden: true });
    await post('Run', { category: 'sport', author_id: (await backend.person('runner')).id });
    await post('Over', { event_date: day(-3), category: 'cars', description: 'Tonight we ride' });
    await post('Festival', { event_date: day(-4), end_date: day(1), category: 'film' });
    await me.client.from('follows').insert({ follower_id: me.id, following_id: host.id });
    await app.signIn(me);
  });

  const titlesOf = async (request: object) => {
    const { FeedManager } = await import('./feedManager');
    const page = await FeedManager.fetchPage({ userId: me.id, ...request });
    expect(page.failed).toBeUndefined();
    return page.events.map(({ title }) => title).sort();
  };

  test.each<[string, object, string[]]>([
    ['the ranked feed', {}, ['Braai', 'Festival', 'Jazz at dusk', 'Over', 'Pottery', 'Run']],
    ['a filter by main category', { category: 'sport' }, ['Run']],
    ['a filter by additional category', { category: 'crafts' }, ['Pottery']],
    ['a search with an underscore', { query: 'vilakazi_s' }, ['Jazz at dusk']],
    [
      'a search for punctuation only',
      { query: ' %* ' },
      ['Braai', 'Festival', 'Jazz at dusk', 'Over', 'Pottery', 'Run'],
    ],
    ['followed hosts', { mode: 'following' }, ['Braai', 'Festival', 'Jazz at dusk', 'Over', 'Pottery']],
    ['upcoming events', { mode: 'upcoming' }, ['Braai', 'Festival', 'Jazz at dusk', 'Pottery', 'Run']],
    ['a search in upcoming events', { mode: 'upcoming', query: 'braa' }, ['Braai']],
    ['a search with the matching weekday', { query: `jazz ${weekday(2)}` }, ['Jazz at dusk']],
    ['no event for another weekday', { query: `jazz ${weekday(3)}` }, []],
    [
      'all events of a weekday',
      { query: `Events ${weekday(2)}` },
      ['Braai', 'Jazz at dusk', 'Pottery', 'Run'],
    ],
    ['running events and text matches for tonight', { query: 'tonight' }, ['Festival', 'Over']],
    ['a range of days', { dateRange: { to: day(-1) } }, ['Festival', 'Over']],
    ['a day in the middle of a festival', { dateRange: { from: day(-1), to: day(-1) } }, ['Festival']],
    ['own events', { mode: 'mine' }, []],
    ['a second page of upcoming events', { mode: 'upcoming', page: 1 }, []],
  ])('returns %s', async (_, request, titles) => expect(await titlesOf(request)).toEqual(titles));

  test('lists an exhibition that began 40 days ago, after the other events of today', async () => {
    const { backend } = world;
    const { TrendingManager } = await import('../../ranking/trendingManager');
    const here = { lat: -26.2, lon: 28.04 };
    const add = (title: string, values: object) =>
      backend.insert('events', { author_id: host.id, title, event_time: '10:00', ...here, ...values });
    const exhibition = await add('Clay', { event_date: day(-40), end_date: day(200), category: 'music' });
    const party = await add('Tonight', { event_date: day(), event_time: '23:58', category: 'music' });
    const today = { from: day(), to: day() };
    const nearby = { userLat: here.lat, userLon: here.lon };
    const upcoming = { mode: 'upcoming', refresh: true };
    const { FeedManager } = await import('./feedManager');
    const { events } = await FeedManager.fetchPage({ userId: me.id, ...upcoming, ...nearby });
    expect(events.slice(0, 2).map(({ title }) => title)).toEqual(['Tonight', 'Clay']);
    const lists = {
      upcoming: await titlesOf(upcoming),
      today: await titlesOf({ ...upcoming, dateRange: today }),
      'today, nearby': await titlesOf({ ...upcoming, ...nearby, dateRange: today }),
      'today, for you': await titlesOf({ mode: 'all', dateRange: today }),
      search: await titlesOf({ ...upcoming, query: 'clay' }),
      'search for a day': await titlesOf({ query: 'tonight' }),
      'search today': await titlesOf({ ...upcoming, query: 'clay', dateRange: today }),
      'happening now': ((await TrendingManager.fetchHappeningNow()) ?? []).map(({ title }) => title),
      recommended: (
        await me.client.rpc('events_for_me', { p_tastes: [['music']], p_lat: here.lat, p_lon: here.lon })
      ).data.map(({ title }: { title: string }) => title),
    };
    expect(Object.entries(lists).filter(([, titles]) => !titles.includes('Clay'))).toEqual([]);
    await backend.sql('delete from events where id = any ($1)', [[exhibition, party]]);
    FeedManager.invalidate();
  });

  test('keeps the URL short with hundreds of followed hosts', async () => {
    const followedIds = Array.from({ length: 300 }, () => host.id);
    let titles: string[] = [];
    const addresses = await countRequests(async () => {
      titles = await titlesOf({ mode: 'following', followedIds, refresh: true });
    });
    expect(titles).toEqual(['Braai', 'Festival', 'Jazz at dusk', 'Over', 'Pottery']);
    expect(Math.max(...addresses.map(({ length }) => length))).toBeLessThan(4000);
  });

  test("hides a minor's event until the minor follows back", async () => {
    const { backend } = world;
    const child = await backend.person('young_host', { birth_year: new Date().getFullYear() - 15 });
    const party = await backend.insert('events', { author_id: child.id, title: 'Party', event_date: day(1) });
    const followedIds = [host.id, child.id];
    const titles = () => titlesOf({ mode: 'following', followedIds, refresh: true });
    await backend.insert('follows', { follower_id: me.id, following_id: child.id });
    expect(await titles()).not.toContain('Party');
    // Repeat with a single column, as after a rejected full query.
    const { selectFeedPage } = await import('./feedPage');
    const hosts = { ids: followedIds, followerId: me.id };
    const fewer = await selectFeedPage({ mode: 'following' }, 'title', undefined, { hosts });
    expect(fewer.data).toContainEqual(expect.objectContaining({ title: 'Braai' }));
    // Past events rank last, however recently they were posted, because many pages of upcoming ones may
    // follow.
    expect(fewer.data!.at(-1)).toMatchObject({ title: 'Over' });
    expect(fewer.data).not.toContainEqual(expect.objectContaining({ title: 'Party' }));
    await backend.insert('follows', { follower_id: child.id, following_id: me.id });
    expect(await titles()).toContain('Party');
    await backend.sql('delete from events where id = $1', [party]);
  });

  test('shares requests for the first page and caches it', async () => {
    const { FeedManager } = await import('./feedManager');
    const request = { userId: me.id, mode: 'following' };
    FeedManager.invalidate();
    const first = await countRequests(async () => {
      const [one, two] = await Promise.all([FeedManager.fetchPage(request), FeedManager.fetchPage(request)]);
      expect(two).toBe(one);
      expect(one.events[0].profiles?.username).toBe('dj_sipho');
    });
    expect(first.length).toBeLessThanOrEqual(6);
    const repeatedRequests = await countRequests(() => FeedManager.fetchPage(request));
    expect(repeatedRequests).toEqual([]);
  });

  test('ranks routed events first', async () => {
    const { FeedManager } = await import('./feedManager');
    const route = `insert into event_traffic_routes (event_id, user_id, route_score) values ($1, $2, 1)`;
    await world.backend.sql(route, [ids.Pottery, me.id]);
    const evenly = jest.spyOn(Math, 'random').mockReturnValue(0.5);
    const { events } = await FeedManager.fetchPage({ userId: me.id, refresh: true });
    evenly.mockRestore();
    expect(events[0].title).toBe('Pottery');
  });

  test('returns an expired page while it loads a new one', async () => {
    const { FeedManager } = await import('./feedManager');
    const request = { userId: me.id, category: 'cars' };
    const old = await FeedManager.fetchPage(request);
    const clock = jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 10 * 60_000);
    expect(await FeedManager.fetchPage(request)).toBe(old);
    const renewed = await FeedManager.fetchPage(request);
    clock.mockRestore();
    expect(renewed).not.toBe(old);
    expect(renewed.events.map(({ title }) => title)).toEqual(['Over']);
  });

  test("marks a page as failed when it can't be read", async () => {
    const { FeedManager } = await import('./feedManager');
    jest.spyOn(console, 'error').mockImplementation(() => {});
    const offline = jest
      .spyOn(globalThis, 'fetch')
      .mockImplementation(async () => new Response('{"message":"permission denied"}', { status: 403 }));
    const page = await FeedManager.fetchPage({ userId: me.id, refresh: true });
    offline.mockRestore();
    expect(page).toEqual({ events: [], total: 0, page: 0, hasMore: false, failed: true });
  });

  test('keeps all event fields after short network or backend failures', async () => {
    const { FeedManager } = await import('./feedManager');
    jest.spyOn(console, 'error').mockImplementation(() => {});
    const { fetch } = globalThis;
    const fetchMock = jest.spyOn(globalThis, 'fetch');
    const breakLine = (createResponse?: () => Response) => {
      let requestCount = 0;
      fetchMock.mockImplementation(async (...request) => {
        if (++requestCount > 3) return fetch(...request);
        if (createResponse) return createResponse();
        throw new TypeError('Failed to fetch');
      });
    };
    const crowded = () => Response.json({ code: 'PGRST003', message: 'Timed out' }, { status: 504 });
    for (const createResponse of [undefined, crowded]) {
      breakLine(createResponse);
      const { events } = await FeedManager.fetchPage({ userId: me.id, mode: 'upcoming', refresh: true });
      expect(events.find(({ id }) => id === ids.Festival)).toMatchObject({
        end_date: day(1),
        profiles: { username: 'dj_sipho' },
      });
    }
    FeedManager.invalidate(ids.Cancelled);
    breakLine();
    expect(await FeedManager.fetchSingle(ids.Cancelled)).toMatchObject({ status: 'cancelled' });
    fetchMock.mockRestore();
  });

  test('searches events by all their texts, and people', async () => {
    const { FeedManager } = await import('./feedManager');
    const results = await FeedManager.searchAll('sowe');
    expect(results?.events.map(({ title }) => title)).toEqual(['Braai']);
    const tonight = await FeedManager.searchAll("what's on tonight?");
    expect(tonight?.events.map(({ title }) => title)).toEqual(['Festival']);
    expect((await FeedManager.searchAll('dj_s'))?.users).toMatchObject([{ username: 'dj_sipho' }]);
    expect(await countRequests(() => FeedManager.searchAll(' _ '))).toEqual([]);
  });

  test('refetches an event after its cache is invalidated', async () => {
    const { FeedManager } = await import('./feedManager');
    expect(await FeedManager.fetchSingle(ids.Pottery)).toMatchObject({
      age_restriction: 18,
      title: 'Pottery',
    });
    await host.client.from('events').update({ title: 'Clay' }).eq('id', ids.Pottery);
    expect((await FeedManager.fetchSingle(ids.Pottery))?.title).toBe('Pottery');
    FeedManager.invalidate(ids.Pottery);
    expect((await FeedManager.fetchSingle(ids.Pottery))?.title).toBe('Clay');
    expect(await FeedManager.fetchSingle('00000000-0000-4000-8000-000000000000')).toBeNull();
    expect((await FeedManager.fetchFeatured({ followedIds: [host.id] }))?.author_id).toBe(host.id);
  });

  test('reads trending, rising, weekly, monthly, followed and nearby events', async () => {
    const { TrendingManager } = await import('../../ranking/trendingManager');
    const { CalendarManager } = await import('./calendarManager');
    const { FollowingFeedManager } = await import('./followingFeedManager');
    const { DiscoveryManager, HotspotManager } = await import('../../ranking/discoveryManager');
    const { LocationService } = await import('../../../device/place/locationService');
    await me.client.from('event_vibes').insert({ event_id: ids.Braai, user_id: me.id });
    const { insert, sql } = world.backend;
    const party = { author_id: host.id, title: 'Last night', category: 'fashion' };
    const lastNight = { ...party, event_date: addDays(dayOfNight(), -1) };
    await insert('events', { ...lastNight, end_date: day(), end_time: '00:01' });

    expect((await TrendingManager.fetch(2))?.[0]).toMatchObject({ event_id: ids.Braai, rank: 1 });
    // A festival still trends on its second day.
    expect(await TrendingManager.fetch(9)).toContainEqual(
      expect.objectContaining({ event_id: ids.Festival, end_date: day(1) }),
    );
    expect(await TrendingManager.fetchRising()).toMatchObject([
      { id: ids.Braai, _momentum: 2, _risingPct: 100 },
    ]);
    expect(await TrendingManager.fetchHotIds()).toEqual(new Set());
    expect(await TrendingManager.fetchHappeningNow()).toMatchObject([{ title: 'Festival' }]);
    const counts = await TrendingManager.fetchCategoryCounts([
      'all',
      'music',
      'art',
      'food',
      'film',
      'fashion',
    ]);
    expect(counts).toEqual({ all: 5, music: 1, art: 2, food: 1, film: 1 });
    await sql(`delete from events where title = 'Last night'`);
    expect(await TrendingManager.fetchComing(['food', 'braai'], null)).toMatchObject([{ id: ids.Braai }]);
    await TrendingManager.fetchThisWeek();

    const days = await CalendarManager.fetchDays(day(2));
    expect(days?.find((one) => one.day === day(2))).toMatchObject({ total: expect.any(Number) });
    const on = { from: day(2), to: day(2), category: 'all', freeOnly: false };
    const onDay = await CalendarManager.fetchPage(on);
    expect(onDay?.events.map(({ id }) => id)).toEqual(expect.arrayContaining([ids.Braai]));
    expect(await CalendarManager.fetchUpcoming(3)).toHaveLength(3);

    await insert('events', lastNight);
    const followed = await FollowingFeedManager.fetch(me.id, 0, 2);
    expect(followed).toMatchObject({ hasMore: true, events: [{ title: 'Festival' }, {}] });
    await sql(`delete from events where title = 'Last night'`);
    // A daytime market must not reappear at midnight.
    const times = { event_time: '10:00', end_time: '17:00' };
    await insert('events', { ...party, ...times, title: 'Market', event_date: day(-1) });
    jest.useFakeTimers({ advanceTimers: true, now: instantAt(day(), '01:00')! });
    const early = await FollowingFeedManager.fetch(me.id, 0, 99);
    jest.useRealTimers();
    expect(early?.events.map(({ title }) => title)).not.toContain('Market');
    await sql(`delete from events where title = 'Market'`);

    expect(await DiscoveryManager.findNearbyEvents(-26.2, 28.05)).toMatchObject([{ id: ids.Braai }]);
    expect(await HotspotManager.findHotspots(-26.2, 28.05)).toEqual([]);
    expect(await countRequests(() => DiscoveryManager.findNearbyRavazu(me.id))).toEqual([]);
    await host.client.from('profiles').update({ lat: -26.2, lon: 28.04, is_online: true }).eq('id', host.id);
    jest.spyOn(LocationService, 'getCached').mockReturnValue({ lat: -26.2, lon: 28.05 });
    expect(await DiscoveryManager.findNearbyRavazu(me.id)).toMatchObject([{ username: 'dj_sipho' }]);
  });

  test('lists an event without a time until the evening', async () => {
    const { CalendarManager } = await import('./calendarManager');
    const [{ id }] = await world.backend.sql(
      `insert into events (author_id, title, event_date) values ($1, 'Stoep session', app.today()) returning id`,
      [host.id],
    );
    const today = localDay();
    const comingAt = async (time: string, limit: number) =>
      (await CalendarManager.fetchUpcoming(limit, instantAt(today, time)!))?.some((event) => event.id === id);
    expect([await comingAt('10:00', 30), await comingAt('21:00', 31)]).toEqual([true, false]);
    await world.backend.sql('delete from events where id = $1', [id]);
  });

  test('excludes cancelled stops from a tour', async () => {
    const { getTour, getTourStops } = await import('../tours');
    const [{ id }] = await world.backend.sql(
      `insert into event_series (creator_id, name) values ($1, 'Coast to coast') returning id`,
      [host.id],
    );
    await world.backend.sql('update events set series_id = $1, tour_stop_index = 2 where id = $2', [
      id,
      ids.Braai,
    ]);
    await world.backend.sql('update events set series_id = $1, tour_stop_index = 1 where id = any ($2)', [
      id,
      [ids.Cancelled, ids.Pottery],
    ]);
    expect((await getTour(id))?.name).toBe('Coast to coast');
    expect((await getTourStops(id)).map((stop) => stop.id)).toEqual([ids.Pottery, ids.Braai]);
  });

  test("reads the viewer's age once and clears it on sign-out", async () => {
    const { loadViewerAge, viewerAgeSync } = await import('../../people/viewerAge');
    const { runSignOutHandlers } = await import('../../../core/store/userSession');
    const { clearOwnProfileRow } = await import('../../../core/backend/ownProfileRow');
    await me.client.from('profiles').update({ birth_date: '1990-01-01' }).eq('id', me.id);
    const fetchMock = jest
      .spyOn(globalThis, 'fetch')
      .mockRejectedValue(new TypeError('Network request failed'));
    expect(await Promise.all([loadViewerAge(me.id), loadViewerAge(me.id)])).toEqual([null, null]);
    fetchMock.mockRestore();
    clearOwnProfileRow();
    const requestCount = await countRequests(() => Promise.all([loadViewerAge(me.id), loadViewerAge(me.id)]));
    expect(requestCount).toHaveLength(1);
    expect(viewerAgeSync(me.id, new Date())).toBeGreaterThan(30);
    expect(viewerAgeSync(null, new Date())).toBeNull();
    // The app stays open during a birthday.
    jest.useFakeTimers({ now: Date.parse('2059-12-31T22:00Z'), doNotFake: ['nextTick', 'setTimeout'] });
    expect([viewerAgeSync(me.id, new Date()), await loadViewerAge(me.id)]).toEqual([70, 70]);
    jest.useRealTimers();
    runSignOutHandlers();
    expect(viewerAgeSync(me.id, new Date())).toBeNull();
  });
});
