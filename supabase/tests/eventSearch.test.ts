/*
 * Checks the database functions behind search, lists, map, calendar, trends and recommendations.
 * Most tests post events, change by SQL the columns that need a certain state, and compare the ids
 * or titles returned to guests or users. To keep their events apart, they use rare words, remote
 * coordinates, distant dates or categories of their own, and some delete the hundreds of rows they
 * add. Two tests replace a database function for a while and must restore it, even after a
 * failure. A few also compare the database with the app's own code, so that both agree on prices
 * and category names.
 */
import type { Person } from '../../server/testing';
import type { RsvpTier } from '../../src/data/records';
import { eventPriceText } from '../../src/eventkit/tiers';
import {
  anna,
  backend,
  ben,
  ghost,
  organiser,
  postEvent,
  readStoredEvent,
  rsvpGoing,
  setUpEvent,
} from './eventSetup';
import { daysAhead, unwrap } from './helpers';

setUpEvent();

describe('search', () => {
  test('treats the text literally and omits hidden and past events', async () => {
    const matches = await postEvent({ title: 'Quagga night', description: "it's on" });
    const hidden = await postEvent({ title: 'Quagga secret' });
    await backend.sql('update events set auto_hidden = true where id = $1', [hidden]);
    await postEvent({ title: 'Quagga off', status: 'cancelled' });
    // Characters such as & | ( have a meaning in the query syntax of Postgres, and the open
    // bracket would be a syntax error there. Here they must act as plain text. The result is
    // exactly one id, although the hidden and the cancelled event contain the word too.
    for (const search_query of ['quagga', "quagga & it's | (night", 'QUAGGA night'])
      expect(
        (await unwrap(backend.guest().rpc('search_events_fts', { search_query }))).map((e: any) => e.id),
      ).toEqual([matches]);
  });

  // One title has a straight apostrophe, the other the curly one that phones type. Each query must
  // find both, including the one without apostrophe or accent. The ids are sorted on both sides,
  // since the order between the two doesn't matter here.
  test('ignores apostrophes and accents', async () => {
    const typed = await postEvent({ title: "Quokka's Café" });
    const onPhone = await postEvent({ title: 'Old Quokka’s CAFÉ' });
    for (const search_query of ['quokkas cafe', "quokka's", 'quokka’s café', 'CAFÉ quokka'])
      expect(
        (await unwrap(backend.guest().rpc('search_events_fts', { search_query })))
          .map((e: any) => e.id)
          .sort(),
      ).toEqual([typed, onPhone].sort());
  });

  test('finds users and their events with a different apostrophe', async () => {
    const cook = await backend.person('cook');
    await backend.sql(`update profiles set display_name = 'Wombat’s Kitchen' where id = $1`, [cook.id]);
    const lunch = await postEvent({ title: 'Lunch' }, cook);
    // The name is stored with a curly apostrophe and searched with a straight one, a curly one and
    // a backtick. The last text also stops in the middle of "Kitchen". The event is titled only
    // "Lunch", so it is found through its host.
    for (const text of ["wombat's", 'wombat’s', 'wombat`s kit']) {
      const matches = await Promise.all([
        unwrap(anna.client.rpc('search_people', { p_query: text })),
        unwrap(anna.client.rpc('find_events', { p_text: text })),
      ]);
      // The text is part of the compared array, so that a failure shows which spelling broke. The
      // same trick is used in other loops below.
      expect([text, ...matches.flat().map(({ id }: any) => id)]).toEqual([text, cook.id, lunch]);
    }
  });

  test('lists upcoming events first, then the best past ones', async () => {
    const [best, part, word] = [
      await postEvent({ title: 'Zebrafest', event_date: daysAhead(-40) }),
      await postEvent({ title: 'Old zebrafest', event_date: daysAhead(3) }),
      await postEvent({ title: 'Superzebrafest', event_date: daysAhead(2) }),
    ];
    // 900 likes must not lift the past event above the upcoming ones.
    await backend.sql('update events set vibe_count = 900 where id = $1', [best]);
    const matches = async (limit_count: number) =>
      (await unwrap(backend.guest().rpc('search_events_fts', { search_query: 'zebraf', limit_count }))).map(
        (event: any) => event.id,
      );
    // 'Superzebrafest' is a day earlier than 'Old zebrafest' but comes second, because the text is
    // only in the middle of its word. With a limit of 2, the past event is the one to go.
    expect(await matches(20)).toEqual([part, word, best]);
    expect(await matches(2)).toEqual([part, word]);
  });

  test('finds upcoming events among hundreds of more popular past ones', async () => {
    const next = await postEvent({ title: 'Okapi session' });
    // Adds 500 past events, from 4 to 503 days ago, with 9 likes each. If the function picked the
    // most popular matches before looking at dates, the single upcoming one would be lost.
    await backend.sql(
      `insert into events (author_id, title, event_date, vibe_count)
       select $1, 'Okapi ' || n, app.today() - 3 - n, 9 from generate_series(1, 500) n`,
      [organiser.id],
    );
    const matches = await unwrap(backend.guest().rpc('find_events', { p_text: 'okapi' }));
    expect(matches.map(({ id }: any) => id)).toContain(next);
  });

  test("finds tonight's, free and similar events among hundreds of popular ones", async () => {
    const [lebo, fan] = [await backend.person('stoep_host'), await backend.person('stoep_fan')];
    // Spreads 500 paid events over 50 days, ten on each, starting the day after tomorrow. The
    // small event is tomorrow, has no price and belongs to another host, so a day or a filter can
    // single it out.
    await backend.sql(
      `insert into events (author_id, title, event_date, vibe_count, price)
       select $1, 'Quagga ' || n, app.today() + 2 + n % 50, 9, '100' from generate_series(1, 500) n`,
      [organiser.id],
    );
    const small = await backend.insert('events', {
      author_id: lebo.id,
      title: 'Quagga stoep',
      event_date: daysAhead(1),
      category: 'comedy',
    });
    await backend.sql(`insert into event_rsvps (event_id, user_id, status) values ($1, $2, 'maybe')`, [
      small,
      fan.id,
    ]);
    const all = { kinds: null, free: false, whose: null };
    // Returns two booleans: whether find_events and search_events_fts include the small event. The
    // days go only to find_events, so the second value stays false where only days are narrowed.
    const matches = async (narrowed: object, days = {}, { client } = fan) => {
      const args = { p_wanted: { ...all, ...narrowed }, ...days };
      const [list, best] = await Promise.all([
        unwrap(client.rpc('find_events', { p_text: 'quagga', ...args })),
        unwrap(client.rpc('search_events_fts', { search_query: 'quagga', p_wanted: args.p_wanted })),
      ]);
      return [list, best].map((events) => events.some(({ id }: any) => id === small));
    };
    // Without a filter, the small event is lost behind the popular ones in both functions. This
    // shows that the later hits come from the filters.
    expect(await matches({})).toEqual([false, false]);
    expect(await matches({}, { p_from: daysAhead(0) })).toEqual([true, false]);
    expect(await matches({}, { p_from: daysAhead(1), p_to: daysAhead(1) })).toEqual([true, false]);
    await backend.sql(
      `insert into events (author_id, title, event_date, price) select $1, 'Quagga tickets ' || n, app.today(), '100' from generate_series(1, 500) n`,
      [organiser.id],
    );
    // Only the 500 ticket events of today get stands_last. They are earlier than the small event
    // of tomorrow, but must not push it out of the list.
    await backend.sql(
      `update events set stands_last = title like 'Quagga tickets%' where title like 'Quagga%'`,
    );
    expect(await matches({}, { p_from: daysAhead(0) })).toEqual([true, false]);
    // The 'mine' filter depends on the caller, so the host asks here. The 'answered' filter below
    // relies on the fan's 'maybe'.
    expect(await matches({ whose: 'mine' }, {}, lebo)).toEqual([true, true]);
    for (const narrowed of [{ kinds: ['comedy'] }, { free: true }, { whose: 'answered' }])
      expect([narrowed, await matches(narrowed)]).toEqual([narrowed, [true, true]]);
    await backend.sql(`delete from events where title like 'Quagga%'`);
  });

  test('ranks a festival above events that repeat or mention its name', async () => {
    const city = 'Cape Town';
    const mention = await postEvent({ title: 'Camping gear', city, description: 'For Wildebeestival' });
    const copy = await postEvent({
      title: 'Wildebeestival Cape Town official tickets',
      city,
      description: 'Wildebeestival, Wildebeestival! Wildebeestival.',
    });
    const festival = await postEvent({
      title: 'Wildebeestival',
      city,
      description: 'Three days of music and camping',
    });
    // The event that only mentions the name gets 900 likes, ten times as many as the festival, so
    // likes alone would put it first.
    await backend.sql(
      'update events set vibe_count = case id when $1 then 90 else 900 end where id in ($1, $2)',
      [festival, mention],
    );
    for (const search_query of ['wildebeestival', 'wildebeestival cape town']) {
      const matches = await unwrap(backend.guest().rpc('search_events_fts', { search_query }));
      // The copy repeats the name and contains all words of the longer query in its title. The
      // festival has "Cape Town" only as its city and still comes first.
      expect(matches.map(({ id }: any) => id)).toEqual([festival, copy, mention]);
    }
  });

  test('finds events by suburb, host, category or a combination', async () => {
    const id = await postEvent({ title: 'Quiet evening', city: 'Gqeberha', category: 'slampoetry' });
    const matches = async (p_text: string) =>
      (await unwrap(backend.guest().rpc('find_events', { p_text }))).map((e: any) => e.id);
    // The texts cover parts of words, the city's former name, the host with and without @, the
    // category, capitals, extra spaces and punctuation. Several combine words that match in
    // different columns. Other events may match some of them, so the id only has to be included.
    for (const text of [
      'qeber',
      'port elizabeth',
      'organis',
      'SLAMPOE',
      'quiet',
      ' gqeberha  QUIET',
      'quiet @organiser',
      'Quiet evening, Gqeberha!',
      'quiet – gqeberha',
      '#quiet',
    ])
      expect([text, await matches(text)]).toEqual([text, expect.arrayContaining([id])]);
    // Every word has to match, so "quiet" alone isn't enough with another city. The % and _ would
    // be wildcards in a LIKE pattern: 'gqeber_a' would then find Gqeberha.
    for (const text of ['quiet durban', 'quiet %', 'gqeber_a']) expect(await matches(text)).not.toContain(id);
  });

  test('finds events by category, and matches by "soccer"', async () => {
    const id = await postEvent({
      title: 'Comets vs Kites',
      category: 'sport',
      categories: ['football', 'fun_run', 'custom_tug_of_war'],
    });
    const matches = async (search_query: string) =>
      (await unwrap(backend.guest().rpc('search_events_fts', { search_query }))).map((e: any) => e.id);
    for (const text of ['soccer', 'Football', 'fun run', 'kites soccer', 'tug of war'])
      expect(await matches(text)).toEqual([id]);
    // The 'custom_' in front of a category isn't searchable text. Only the first one is dropped,
    // so 'custom_custom_bikes' below is still found by "custom bikes".
    expect(await matches('custom kites')).toEqual([]);
    const ride = await postEvent({ title: 'Sunday ride', categories: ['custom_custom_bikes'] });
    expect(await matches('custom bikes')).toEqual([ride]);
  });

  test('finds cities and categories by their common names', async () => {
    const market = await postEvent({
      title: 'Numbat yard',
      description: 'R150 inside',
      city: 'Soweto',
      category: 'food',
      categories: ['braai', 'foodmarket'],
    });
    const comedy = await postEvent({
      title: 'Numbat laughs',
      city: 'Summerstrand, Port Elizabeth',
      categories: ['standup'],
    });
    const match = await postEvent({
      title: 'Numbat 5-a-side',
      city: 'Pretoria East',
      categories: ['rugby'],
    });
    // Runs each text through both functions and requires the same ids in the same order, then
    // returns them. Each expectation below therefore covers both.
    const matches = async (text: string) => {
      const [listed, ranked] = await Promise.all([
        unwrap(backend.guest().rpc('find_events', { p_text: text })),
        unwrap(backend.guest().rpc('search_events_fts', { search_query: text })),
      ]);
      expect(ranked.map(({ id }: any) => id)).toEqual(listed.map(({ id }: any) => id));
      return listed.map(({ id }: any) => id);
    };
    // Soweto has to be found by the short names of Johannesburg, and the two food categories by
    // other words and plurals.
    for (const text of [
      'numbat jhb',
      'Joburg numbat',
      'numbat shisanyama',
      'numbat braais',
      'numbat markets',
    ])
      expect([text, await matches(text)]).toEqual([text, [market]]);
    // The city is stored under its old name and must be found by its abbreviation and its new
    // name. The category is written as one word, but searched with a hyphen or a space too.
    for (const text of [
      'PE numbat',
      'numbat gqeberha',
      'numbat stand-up',
      'numbat stand up',
      'comedy & numbat',
    ])
      expect([text, await matches(text)]).toEqual([text, [comedy]]);
    for (const text of ['numbat rugga', 'numbat tshwane', 'Numbats, PTA', 'numbat 5-a-side'])
      expect([text, await matches(text)]).toEqual([text, [match]]);
    // Here "PE" is in the title and the city is only a suburb. Treating the abbreviation as
    // nothing but a city name would lose this match. The next event has it in the city field
    // instead.
    const crawl = await postEvent({ title: 'PE Aardwolf crawl', city: 'Walmer' });
    expect(await matches('pe aardwolf crawl')).toEqual([crawl]);
    const cup = await postEvent({ title: 'Aardwolf cup', city: 'Walmer, PE', categories: ['esports'] });
    expect(await matches('e-sports aardwolf pe')).toEqual([cup]);
    // The short and the long form must find each other in both directions: first the title is
    // spelled out, then the query. The second title also has digits attached to the short form,
    // and the query uses the other apostrophe.
    const roof = await postEvent({ title: 'New Year’s Eve: aardwolf roof' });
    expect(await matches('NYE aardwolf roof')).toEqual([roof]);
    const farm = await postEvent({ title: 'NYE27, aardwolf farm' });
    expect(await matches("New Year's Eve aardwolf farm")).toEqual([farm]);
    const tune = await postEvent({ title: 'Aardwolf: Tonight' });
    // Without a day among the arguments, "tonight" is an ordinary word and finds a title, whatever
    // the date of the event.
    expect(await matches('tonight')).toContain(tune);
  });

  test("ranks an event named after a day above that day's events", async () => {
    const day = daysAhead(4);
    // Describes a search in which "saturday" was understood as a day: the full text, the range of
    // that day, and in named the text that remains.
    const search = {
      search_query: 'tapir saturday',
      p_day: { from: day, to: day, named: 'tapir' },
      limit_count: 4,
    };
    const copies = await Promise.all(
      [daysAhead(11), day].map((event_date) => postEvent({ title: 'Official Tapir Saturday', event_date })),
    );
    // Both copies contain the complete query, and one is even on the wanted day. As their hosts
    // count as newcomers and they stand last, they must not take any of the four places.
    await backend.sql(
      'update events set by_newcomer = true, stands_last = true, vibe_count = 9 where id = any ($1)',
      [copies],
    );
    // Only the first id is kept. That event is a week after the wanted day, so it can be found by
    // its name but not by the day. The five others are on the day, and three of them fill the
    // remaining places.
    const [first] = [
      await postEvent({ title: 'Tapir Saturdays', event_date: daysAhead(11) }),
      ...(await Promise.all(
        [1, 2, 3, 4, 5].map((at) => postEvent({ title: `Tapir ${at}`, event_date: day })),
      )),
    ];
    const matches = await unwrap(backend.guest().rpc('search_events_fts', search));
    expect(matches).toHaveLength(4);
    expect(matches[0].id).toBe(first);
    expect(matches[1].event_date).toBe(day);
    expect(copies.filter((id) => matches.some((entry: { id: string }) => entry.id === id))).toEqual([]);
  });

  test('app and database use the same names for categories', async () => {
    const { CATEGORY_SYNONYMS } = await import('../../src/data/events/feeds/categoryVocabulary');
    const names = Object.entries(CATEGORY_SYNONYMS).flatMap(([key, called]) =>
      called!.map((name) => [key, name]),
    );
    // Unnesting both arrays together pairs each category with one of its names. The query returns
    // the pairs' names that are missing from the database's search text, where strpos gives 0. It
    // works in one direction: names that only the database knows don't fail the test.
    const unknown = await backend.sql(
      `select name from unnest($1::text[], $2::text[]) known (key, name)
       where strpos(app.category_search_text(null, array[key]), name) = 0`,
      [names.map(([key]) => key), names.map(([, name]) => name)],
    );
    expect(unknown).toEqual([]);
  });

  test("sorts nearby events by distance, and today's before later ones", async () => {
    // All events share a latitude, so the distance depends on the longitude alone. One degree is
    // about 92.3 km here: 0.2 degrees give 18.459 km, 0.5 give 46.147, and longitude 25 is far
    // outside the radius of 60.
    const at = (title: string, lon: number, event_date = daysAhead(1)) =>
      postEvent({ title, lat: -33.9, lon, event_date });
    await at('tonight', 18.6, daysAhead(0));
    await at('next month, next door', 18.4, daysAhead(30));
    await at('far', 18.9);
    await at('near', 18.41);
    await at('out of reach', 25);
    const near = await unwrap(
      backend.guest().rpc('find_nearby_events', { lat: -33.9, lon: 18.4, radius_km: 60 }),
    );
    // Today's event is first although two others are nearer. After today only the distance counts,
    // so the event in 30 days at 0 km precedes tomorrow's at 0.923 km.
    expect(near.map((e: any) => [e.title, e.dist_km])).toEqual([
      ['tonight', 18.459],
      ['next month, next door', 0],
      ['near', 0.923],
      ['far', 46.147],
    ]);
  });

  test('list and map count the same upcoming events within all filters', async () => {
    const sea = { lat: -40, lon: 10, event_date: daysAhead(3) };
    const at = (title: string, row: object = {}, author = organiser) =>
      postEvent({ title, ...sea, ...row }, author);
    // The distances rise by 0.01 degrees of latitude, about 1.1 km, except for 'far' at about 111
    // km. The three events that get hidden are exactly at the centre, so they would lead the list
    // if they slipped through.
    const [near, far, food, fest, cancelled, deleted, hidden] = [
      await at('near', { lat: -40.01 }),
      await at('far', { lat: -41, category: 'jazz' }),
      await at('food', { lat: -40.02, categories: ['braai'] }),
      await at('festival', { lat: -40.03, event_date: daysAhead(-2), end_date: daysAhead(1) }),
      await at('called off'),
      await at('deleted'),
      await at('held back'),
    ];
    await at('over', { event_date: daysAhead(-2) });
    await backend.sql(`update events set status = 'cancelled' where id = $1`, [cancelled]);
    await backend.sql(`update events set status = 'deleted', deleted_at = now() where id = $1`, [deleted]);
    await backend.sql(`update events set auto_hidden = true where id = $1`, [hidden]);
    // Anna follows both users who are going, but only one of them is visible. The filter for her
    // crew must not reveal the other.
    await anna.client.rpc('follow_user', { p_follower_id: anna.id, p_following_id: ben.id });
    await anna.client.rpc('follow_user', { p_follower_id: anna.id, p_following_id: ghost.id });
    await rsvpGoing(ben, food);
    await rsvpGoing(ghost, near);

    const here = { p_lat: -40, p_lon: 10 };
    const sea_window = { p_south: -42, p_north: -39, p_west: 9, p_east: 11 };
    // Calls the list and the map with the same filters, and requires the totals of all markers to
    // add up to the total of the list. The given bounds come last, so they replace the default
    // radius of 300.
    const matches = async (who: Person | null, bounds: object) => {
      const client = who?.client ?? backend.guest();
      const list = await unwrap(client.rpc('scout_events', { ...here, p_radius_km: 300, ...bounds }));
      const marks = await unwrap(
        client.rpc('map_events', { ...sea_window, ...here, p_radius_km: 300, ...bounds }),
      );
      expect(marks.reduce((sum: number, mark: any) => sum + mark.total, 0)).toBe(list.total);
      return list.events.map((event: any) => event.id);
    };
    // Sorted by distance. The festival began two days ago but ends tomorrow, so it still counts as
    // upcoming, unlike 'over', which has no later end.
    expect(await matches(null, {})).toEqual([near, food, fest, far]);
    expect(await matches(null, { p_radius_km: 50 })).toEqual([near, food, fest]);
    expect(await matches(null, { p_categories: ['braai', 'jazz'] })).toEqual([food, far]);
    // Users in ghost mode don't appear as going to their followers.
    expect(await matches(anna, { p_crew: true })).toEqual([food]);
    // A guest follows nobody, so this filter must give an empty list, not an unfiltered one.
    expect(await matches(null, { p_crew: true })).toEqual([]);

    const page = await unwrap(
      backend.guest().rpc('scout_events', { ...here, p_radius_km: 300, p_limit: 1, p_offset: 1 }),
    );
    // The total covers all four matches, while the page has just the second.
    expect([page.total, page.events.map((event: any) => event.id)]).toEqual([4, [food]]);
  });

  test("after midnight, lists running events before the coming evening's", async () => {
    const sea = { lat: -30, lon: -10 };
    const evening = await postEvent({
      title: 'evening',
      ...sea,
      lat: -30.1,
      event_date: daysAhead(0),
      event_time: '23:58',
    });
    const party = await postEvent({
      title: 'party',
      ...sea,
      event_date: daysAhead(-1),
      end_date: daysAhead(0),
      end_time: '23:59',
    });
    // Replaces app.night_date with a function that returns a fixed day, so the test doesn't have
    // to run after midnight to see that case.
    const listed = async (night: string) => {
      await backend.sql(`create or replace function app.night_date(p_at timestamptz default now()) returns date
        language sql stable return date '${night}'`);
      const location = { p_lat: sea.lat, p_lon: sea.lon, p_radius_km: 50 };
      const { events } = await unwrap(backend.guest().rpc('scout_events', location));
      return events.map(({ id }: any) => id);
    };
    // Keeps the full definition as SQL that can be run again. Without restoring it in the finally
    // block, later tests would work with the fixed day.
    const [{ kept: originalDefinition }] = await backend.sql(
      `select pg_get_functiondef('app.night_date'::regproc) as kept`,
    );
    try {
      // While the night still belongs to yesterday, the running party is first. Once it is
      // today's, the evening event is first, although it is about 11 km away and the party is at
      // the centre.
      expect(await listed(daysAhead(-1))).toEqual([party, evening]);
      expect(await listed(daysAhead(0))).toEqual([evening, party]);
    } finally {
      await backend.sql(originalDefinition);
    }
  });

  test('at night, lists events that started in the morning last', async () => {
    const [{ kept: originalDefinition }] = await backend.sql(
      `select pg_get_functiondef('app.event_end'::regproc) as kept`,
    );
    const market = await postEvent({ event_date: daysAhead(-1), event_time: '08:00' });
    const party = await postEvent({ event_date: daysAhead(-1), event_time: '20:00' });
    const dayParty = await postEvent({ event_date: daysAhead(-1), event_time: '13:00' });
    // The market gets the most likes, but began at 08:00 and must still be last. The party that
    // began at 13:00 has one like less and 40 people present, and leads.
    await backend.sql('update events set vibe_count = 1000 where id = $1', [market]);
    await backend.sql('update events set vibe_count = 999, here_count = 40 where id = $1', [dayParty]);
    try {
      // Pretends that the event hasn't ended yet.
      await backend.sql(`create or replace function app.event_end(p_event events) returns timestamptz
        language plpgsql stable as $$ begin return 'infinity'; end $$`);
      const now = await unwrap(backend.guest().rpc('happening_now', { p_limit: 100 }));
      // With the replaced function no event seems to end, so the list can contain events of other
      // tests. Only the order of these three matters.
      const order = now
        .map(({ id }: any) => id)
        .filter((id: string) => [market, party, dayParty].includes(id));
      expect(order).toEqual([dayParty, party, market]);
    } finally {
      await backend.sql(originalDefinition);
    }
  });

  test('ranks nearby events first in trending, day, tonight and recommendation lists', async () => {
    const [lat, lon] = [-45, 20];
    // Places events at sea and late in the evening, so that today's is normally not over when the
    // test runs. The values in row replace these defaults.
    const at = (title: string, away: number, row: object = {}) =>
      postEvent({ title, lat, lon, event_date: daysAhead(away), event_time: '23:58', ...row });
    // Four degrees of latitude are about 445 km, while 'tonight' is only about 33 km from the
    // centre.
    const far = { lat: -49 };
    const [near, distant, tonight] = [
      await at('near', 3, { categories: ['lute', 'drums'] }),
      await at('distant', 3, { event_time: '09:00', categories: ['lute'], ...far }),
      await at('tonight', 0, { lat: -45.3, categories: ['drums'] }),
    ];
    const unseen = [await at('called off', 3), await at('deleted', 3), await at('held back', 3)];
    // The hidden events also get the category 'lute', so that they would match the tastes used
    // below and the test notices if they appear.
    for (const [index, change] of [
      `status = 'cancelled'`,
      `deleted_at = now()`,
      'auto_hidden = true',
    ].entries())
      await backend.sql(`update events set ${change}, categories = '{lute}' where id = $1`, [unseen[index]]);

    const location = { p_lat: lat, p_lon: lon };
    const ids = (rows: any[]) => rows.map(({ id }) => id);
    const guest = backend.guest();
    // Calling the function by GET lets the filters and limits apply to the rows it returns.
    const byDay = guest.rpc('upcoming_by_day', location, { get: true }).neq('status', 'cancelled');
    // On the same day, the near event at 23:58 precedes the distant one at 09:00. The second place
    // may go to an event of another test.
    expect(ids(await unwrap(byDay.eq('event_date', daysAhead(3)).limit(2)))).toEqual([
      near,
      expect.any(String),
    ]);
    const visitor = await backend.person('far_visitor');
    const firstThree = async () =>
      ids(
        await unwrap(
          visitor.client.rpc('upcoming_by_day', location, { get: true }).neq('status', 'cancelled').limit(3),
        ),
      );
    expect((await firstThree()).slice(0, 2)).toEqual([tonight, near]);
    // A distant event with an RSVP of the caller follows the nearby ones of its day, although it begins earlier.
    await rsvpGoing(visitor, distant);
    expect(await firstThree()).toEqual([tonight, near, distant]);
    await visitor.client.from('event_rsvps').delete().eq('event_id', distant).throwOnError();
    // This list leaves out the distant event altogether. Sorting both sides means that the order
    // isn't checked here.
    expect(ids(await unwrap(guest.rpc('popular_around', location))).sort()).toEqual([near, tonight].sort());
    expect(ids(await unwrap(guest.rpc('happening_now', location)))[0]).toBe(tonight);
    const around = await unwrap(guest.rpc('scout_events', { ...location, p_radius_km: 900 }));
    expect(ids(around.events)).toEqual([tonight, near, distant]);

    // Each taste is a group of categories. Passing an empty object as where asks without a
    // location.
    const suited = async (who: Person, p_tastes: unknown, where: object = location) =>
      ids(await unwrap(who.client.rpc('events_for_me', { p_tastes, ...where })));
    // 'near' matches both groups and 'tonight' only the first, so 'near' leads although it is
    // three days away. The distant event fits as well, but is too far.
    expect(await suited(anna, [['drums'], ['lute', 'harp']])).toEqual([near, tonight]);
    // Without a location the distant event is suggested too, while 'tonight' drops out for lacking
    // the category.
    expect((await suited(anna, [['lute']], {})).sort()).toEqual([near, distant].sort());
    // The organiser wrote these events, and nobody is recommended their own. After Anna's RSVP,
    // 'near' disappears from her list in the same way.
    expect(await suited(organiser, [['lute']])).toEqual([]);
    await rsvpGoing(anna, near);
    expect(await suited(anna, [['lute']])).toEqual([]);
    // Tastes of a wrong shape must give an empty list instead of an error.
    for (const broken of [null, 7, 'lute', ['lute'], [[7]], { lute: 1 }])
      expect(await suited(anna, broken)).toEqual([]);
    // 42501 is the Postgres code for missing rights: guests can't call this function at all.
    expect((await guest.rpc('events_for_me', {})).error?.code).toBe('42501');
  });

  test('pages of the start list contain every upcoming event once', async () => {
    const location = { lat: -44, lon: -20 };
    const ids: string[] = [];
    // Equal dates and times, so that only the id decides the order.
    for (let index = 0; index < 12; index++)
      ids.push(
        await postEvent({
          event_date: daysAhead(index % 3),
          event_time: '23:58',
          category: 'paged',
          ...(index % 2 ? location : {}),
        }),
      );
    const over = await postEvent({
      event_date: daysAhead(-1),
      event_time: '00:01',
      end_time: '00:02',
      category: 'paged',
    });
    // Reads all pages twice, without and with a location. An order with undecided ties could
    // repeat an event on one page and miss another, which the comparison of the sorted ids would
    // show.
    for (const args of [undefined, { p_lat: location.lat, p_lon: location.lon }]) {
      const list = () => backend.guest().rpc('upcoming_by_day', args, { get: true }).eq('category', 'paged');
      const read: string[] = [];
      // Both ends of range are included, so the pages are rows 0 to 4, 5 to 9 and 10 to 14. The
      // last one has only two of the twelve events.
      for (let from = 0; from < 15; from += 5)
        read.push(...(await unwrap(list().range(from, from + 4))).map(({ id }: any) => id));
      expect([...read].sort()).toEqual([...ids].sort());
      expect(read).not.toContain(over);
      // The events with an odd index have the location. There are six of them, and they must come
      // before all others.
      if (args) expect(read.slice(0, 6).sort()).toEqual(ids.filter((_, index) => index % 2).sort());
    }
  });

  test('counts nearby events with an age limit tonight, else this week', async () => {
    const location = { lat: -43, lon: -25 };
    const readCounts = async (args: object = { p_lat: location.lat, p_lon: location.lon }) =>
      unwrap(backend.guest().rpc('age_limited_soon', args));
    const add = (away: number, row: object = {}) =>
      postEvent({
        event_date: daysAhead(away),
        event_time: '23:58',
        min_age: 18,
        category: 'late',
        ...location,
        ...row,
      });
    // These three must not count: one is more than a week away, one has an age limit of only 13,
    // and one is in another part of the world.
    await add(8);
    await add(1, { min_age: 13 });
    await add(1, { lat: 10 });
    expect(await readCounts()).toEqual([]);
    const series_id = '6b1f1c5e-0000-4000-8000-000000000001';
    // Two dates of one series count as one event, so the total is 1, not 2.
    await add(3, { series_id });
    await add(4, { series_id });
    expect(await readCounts()).toEqual([{ total: 1, is_tonight: false, is_adult: true }]);
    // As soon as there is an event tonight, the rest of the week no longer counts. Two visible
    // ones give the total of 2, and the limit of 16 makes is_adult false. Filtering by 'late'
    // leaves only the one for adults.
    await add(0);
    const hidden = await add(0);
    await backend.sql('update events set auto_hidden = true where id = $1', [hidden]);
    await add(0, { min_age: 16, category: 'early' });
    expect(await readCounts()).toEqual([{ total: 2, is_tonight: true, is_adult: false }]);
    const ofKind = { p_lat: location.lat, p_lon: location.lon, p_categories: ['late'] };
    expect(await readCounts(ofKind)).toEqual([{ total: 1, is_tonight: true, is_adult: true }]);
  });

  test('limits the response for any map window or page size', async () => {
    // Forms a grid of 30 by 30 events: latitudes from -75 to 70 in steps of 5, and longitudes from
    // -170 to 120 in steps of 10, since n / 30 is an integer division.
    await backend.sql(
      `insert into events (author_id, title, event_date, lat, lon)
       select $1, 'Crowd', app.today() + 5, n % 30 * 5 - 75, n / 30 * 10 - 170 from generate_series(0, 899) n`,
      [organiser.id],
    );
    const world = { p_south: -90, p_west: -180, p_north: 90, p_east: 180 };
    // Steps of zero, below zero, tiny or not finite would otherwise ask for endless or countless
    // cells. NaN and Infinity are sent as text, because JSON has no such numbers.
    for (const p_step of [0, -5, 1e-9, 'NaN', 'Infinity']) {
      const marks = await unwrap(backend.guest().rpc('map_events', { ...world, p_step }));
      expect(marks.length).toBeLessThanOrEqual(100);
    }
    // No event is missing, whatever the shape of the map window.
    for (const window of [
      world,
      { ...world, p_west: -40, p_east: 40 },
      { ...world, p_south: -20, p_north: 20 },
    ]) {
      const marks = await unwrap(backend.guest().rpc('map_events', window));
      const [{ count }] = await backend.sql(
        `select count(*)::integer from events where title = 'Crowd' and lat between $1 and $2 and lon between $3 and $4`,
        [window.p_south, window.p_north, window.p_west, window.p_east],
      );
      const markerTotal = marks.reduce((sum: number, { total }: any) => sum + total, 0);
      // Other events may lie in the window too, so the markers can add up to more than the grid,
      // but never to less.
      expect(markerTotal).toBeGreaterThanOrEqual(count);
    }
    expect(
      await unwrap(
        backend.guest().rpc('map_events', { ...world, p_south: 'NaN', p_west: 'Infinity', p_lat: 'NaN' }),
      ),
    ).toEqual([]);
    // With 900 events in the grid, exactly 100 come back, whatever limit or radius is asked for.
    for (const bounds of [{ p_limit: 1e9 }, { p_limit: 1e9, p_lat: 0, p_lon: 0, p_radius_km: 1e300 }])
      expect((await unwrap(backend.guest().rpc('scout_events', bounds))).events.length).toBe(100);
    // Removes the grid, which would otherwise change counts and lists in later tests.
    await backend.sql(`delete from events where title = 'Crowd'`);
  });

  test('uses only the first categories of a long filter', async () => {
    await postEvent({ category: 'fado', lat: -47, lon: 12, event_date: daysAhead(2) });
    const day = { p_from: daysAhead(2), p_to: daysAhead(2) };
    const sea = { p_south: -48, p_north: -46, p_west: 11, p_east: 13 };
    // Returns the number of matches from four functions that take the same filter, so one
    // comparison shows whether they all cut it at the same length.
    const matches = async (p_categories: unknown) => {
      const callSearch = async (name: string, bounds: object) =>
        unwrap(backend.guest().rpc(name, { ...bounds, p_categories }));
      return [
        (await callSearch('coming_events', {})).length,
        (await callSearch('scout_events', {})).total,
        (await callSearch('map_events', sea)).length,
        (await callSearch('events_by_time', day)).total,
      ];
    };
    const others = Array(500).fill('nothing');
    // As the 500th name, 'fado' is still used; as the 501st it is ignored. The result is then 0,
    // since the remaining names still filter. Nesting the array doesn't get more names in.
    expect(await matches([...others.slice(1), 'fado'])).toEqual([1, 1, 1, 1]);
    expect(await matches([...others, 'fado'])).toEqual([0, 0, 0, 0]);
    expect(await matches([[...others, 'fado']])).toEqual([0, 0, 0, 0]);
  });

  test("category counts cover upcoming events, not only today's", async () => {
    const at = (title: string, away: number, row: object = {}) =>
      postEvent({ title, category: 'opera', event_date: daysAhead(away), ...row });
    for (const title of ['one', 'two', 'three']) await at(title, 1);
    await at('Friday', 4, { category: 'art', categories: ['opera'] });
    await at('next month', 30);
    await at('over', -2);
    const [cancelled, hidden] = [await at('called off', 1), await at('held back', 1)];
    const match = await at('match', 2, { category: 'sport', sport_type: 'kerim' });
    await backend.sql(`update events set status = 'cancelled' where id = $1`, [cancelled]);
    await backend.sql(`update events set auto_hidden = true where id = $1`, [hidden]);
    await backend.sql(`update events set vibe_count = 9 where title = 'two'`);
    const titles = async (args: object) =>
      (await unwrap(backend.guest().rpc('coming_events', args))).map(({ title }: any) => title);
    // 'one' and 'three' are earlier than 'Friday', but on the same day as 'two', which has the
    // most likes. The second place goes to the other day. With a large limit, the later dates are
    // at the end again.
    expect(await titles({ p_categories: ['opera'], p_limit: 2 })).toEqual(['two', 'Friday']);
    expect((await titles({ p_categories: ['opera'], p_limit: 1e9 })).slice(-2)).toEqual([
      'Friday',
      'next month',
    ]);
    expect(await titles({ p_categories: ['sport'], p_sports: ['kerim'] })).toEqual(['match']);
    // One valid filter, one null that counts all events, and one that isn't a list. The last is
    // left out of the result, which therefore has two entries.
    const p_filters = { opera: ['opera', 'ballet'], all: null, broken: 7 };
    const count = (filters: object) =>
      unwrap(backend.guest().rpc('event_category_counts', { p_filters: filters }));
    const counts = await count(p_filters);
    // The five are 'one', 'two', 'three', 'Friday' by its second category, and 'next month'. The
    // past, cancelled and hidden events don't count.
    expect(counts).toContainEqual({ category: 'opera', total: 5 });
    expect(counts).toHaveLength(2);
    // The number of categories and filters is limited, because they are expensive to count.
    const filters = (names: string[]) => Object.fromEntries(Array.from('abcdefgh', (key) => [key, names]));
    // Eight filters are sent, but only the first five, a to e, are answered.
    expect(
      (await count(filters(Array(99).fill('opera')))).map(({ category }: any) => category).sort(),
    ).toEqual([...'abcde']);
    expect(await count(filters(Array.from({ length: 5000 }, (_, index) => `opera ${index}`)))).toEqual([]);

    const now = (await unwrap(backend.guest().rpc('happening_now', { p_limit: 1e9 }))).map(
      ({ id }: any) => id,
    );
    // The length is checked as well, because an empty list would also lack these three ids.
    expect([cancelled, hidden, match].filter((id) => now.includes(id))).toEqual([]);
    expect(now.length).toBeGreaterThan(2);
  });

  test('days and their lists count the same visible events', async () => {
    // No other test uses events in this year.
    const on = (event_date: string, row: object = {}) => postEvent({ event_date, ...row });
    const noon = await on('2031-02-14', { event_time: '12:00', price: '{"general":"0","vip":""}' });
    const night = await on('2031-02-14', { category: 'jazz', price: 'R 120' });
    const late = await on('2031-02-14', { event_time: '23:00', categories: ['jazz'], price: '80' });
    await on('2031-03-01', { price: '0' });
    // A festival is listed on each of its days, a night event only on its first.
    const fest = await on('2031-02-13', {
      event_time: '10:00',
      price: '90',
      end_date: '2031-02-15',
      end_time: '02:00',
    });
    // Puts one cancelled, one deleted and one hidden event on the busiest day. The totals below
    // must stay as if they weren't there.
    for (const column of [
      `status = 'cancelled'`,
      `status = 'deleted', deleted_at = now()`,
      'auto_hidden = true',
    ])
      await backend.sql(`update events set ${column} where id = $1`, [await on('2031-02-14')]);

    // The organiser wrote these events, yet gets the same counts as a guest and another user.
    for (const client of [backend.guest(), anna.client, organiser.client]) {
      // Any day stands for its month. The response also has days from other times, which the
      // filter drops; ISO dates can be compared as text.
      const days = (await unwrap(client.rpc('event_days', { p_month: '2031-02-20' }))).filter(
        ({ day }: any) => day > '2031',
      );
      // On the 14th, total includes the festival and gives 4, while begun counts the 3 that start
      // on that day. The 15th has no entry, because the festival ends at 02:00 that night.
      expect(days).toEqual([
        { day: '2031-02-13', total: 1, begun: 1, going: 0, categories: expect.any(Array), has_free: false },
        { day: '2031-02-14', total: 4, begun: 3, going: 0, categories: expect.any(Array), has_free: true },
      ]);
      const listed = async (bounds: object = {}) => {
        const page = await unwrap(
          client.rpc('events_by_time', { p_from: '2031-02-14', p_to: '2031-02-14', ...bounds }),
        );
        return [page.total, page.events.map((event: any) => event.id)];
      };
      // Events that started earlier are listed after those starting on that day.
      expect(await listed()).toEqual([4, [noon, night, late, fest]]);
      // Over a range of several days, the festival that began the day before is left out; for the
      // single day above it was listed.
      expect(await listed({ p_to: '2031-02-28' })).toEqual([3, [noon, night, late]]);
      expect(await listed({ p_from: '2031-02-15', p_to: '2031-02-15' })).toEqual([0, []]);
      expect(await listed({ p_limit: 1, p_offset: 2 })).toEqual([4, [late]]);
      expect(await listed({ p_categories: ['jazz'] })).toEqual([2, [night, late]]);
      expect(await listed({ p_free: true })).toEqual([1, [noon]]);
    }
  });

  test('lists long exhibitions last on each day and rejects dates until 2099', async () => {
    // Inserts through the organiser's own client, so that the database's rules for dates apply,
    // and returns the error message, or undefined on success. Values in more replace the dates
    // given as numbers.
    const open = (title: string, from: number, to: number, more: object = {}) =>
      organiser.client
        .from('events')
        .insert({ title, category: 'glass', event_date: daysAhead(from), end_date: daysAhead(to), ...more })
        .select('id')
        .then(({ error }) => error?.message);
    const refused = expect.stringMatching(
      /^invalid input: (an event lasts a year at most|that day is over already)/,
    );
    // An end 30 days ahead is accepted, even for an event that began 30 days ago. An event of 367
    // days is too long, and one that ended yesterday is refused.
    expect([
      await open('Since weeks', -30, 30),
      await open('Since days', -2, 30),
      await open('Opening', 0, 0, { event_time: '23:59', end_time: null, end_date: null }),
      await open('Forever', 0, 367),
      await open('Until yesterday', -3, -1, { event_time: '10:00' }),
    ]).toEqual([undefined, undefined, undefined, refused, refused]);
    const [{ id }] = await backend.sql(`select id from events where title = 'Since days'`);
    const longer = organiser.client.from('events').update({ end_date: '2099-12-31' }).eq('id', id);
    // The limit also holds for a change, so a short event can't be stretched afterwards.
    expect((await longer).error?.message).toEqual(refused);
    await backend.sql(`update events set vibe_count = 99 where title = 'Since weeks'`);

    const kinds = { p_categories: ['glass'] };
    const day = { p_from: daysAhead(0), p_to: daysAhead(0) };
    const titles = (events: any[]) => events.map(({ title }) => title);
    // The event that starts today is first, then the one that began most recently. The 99 likes of
    // 'Since weeks' don't move it up.
    const order = ['Opening', 'Since days', 'Since weeks'];
    expect(
      titles((await unwrap(backend.guest().rpc('events_by_time', { ...day, ...kinds }))).events),
    ).toEqual(order);
    expect(titles(await unwrap(backend.guest().rpc('coming_events', kinds)))).toEqual(order);
    // 25 days ahead is before the end of both exhibitions, so their category must appear on that
    // day, although neither starts then.
    const lastWeek = daysAhead(25);
    const days = await unwrap(backend.guest().rpc('event_days', { p_month: lastWeek }));
    expect(days.find((entry: any) => entry.day === lastWeek).categories).toContain('glass');
    const now = titles(await unwrap(backend.guest().rpc('happening_now', { p_limit: 100 })));
    expect(now.indexOf('Opening')).toBeLessThan(now.indexOf('Since weeks'));
  });

  // An empty price counts as free, but a blank tier next to a paid one doesn't. Tiers decide over
  // the price text: 'FREE' with a tier of 90 isn't free. A sold-out free tier no longer counts
  // while a paid one is open, but if all tiers are sold out, the event is free again.
  test.each([
    [null, true, []],
    [' Free ', true, []],
    ['0.00', true, []],
    ['', true, []],
    ['{"tier 2":"", "vip":0}', true, []],
    ['[]', true, []],
    ['0.50', false, []],
    ['R 100', false, []],
    ['{"general":"0","vip":"R 90"}', true, []],
    ['{"general": 0, "vip": 90}', true, []],
    ['{"general":"","vip":"R 90"}', false, []],
    ['Freestyle', false, []],
    ['FREE', true, []],
    ['FREE', false, [{ price: 90 }]],
    ['90', false, [{ price: 0 }]],
    [null, true, [{ price: 90 }, { price: 0 }]],
    [null, true, [{ price: 90 }, { name: 'Door' }]],
    [null, false, [{ price: 90 }, { price: 0, sold_out: true }]],
    [
      null,
      true,
      [
        { price: 90, sold_out: true },
        { price: 0, sold_out: true },
      ],
    ],
  ])('price %j is free: %s, with tiers %j', async (price, isFree, tiers: object[]) => {
    // Gives the same price and tiers to the database and to the app. A difference would mean that
    // the filter for free events and the label on them contradict each other.
    expect(await backend.sql('select app.is_free($1, $2) as free', [price, JSON.stringify(tiers)])).toEqual([
      { free: isFree },
    ]);
    expect(eventPriceText({ price, rsvp_tiers: tiers as RsvpTier[] }, String) === 'FREE').toBe(isFree);
  });

  test("an event isn't free while its free tier is full", async () => {
    const event_date = daysAhead(3);
    const tiers = (capacity: number) => [
      { id: 'early', price: 0, capacity },
      { id: 'door', price: 90 },
    ];
    // The free tier has one place, so a single RSVP fills it.
    const id = await postEvent({ event_date, rsvp_tiers: tiers(1) });
    const change = (values: object) => unwrap(organiser.client.from('events').update(values).eq('id', id));
    const filters = { p_from: event_date, p_to: event_date, p_free: true };
    // Returns whether the filter for free events finds the event and whether the app labels it
    // FREE. Both have to change together.
    const isFree = async () => {
      const { events } = await unwrap(backend.guest().rpc('events_by_time', filters));
      const { price, rsvp_tiers, full_tiers } = await readStoredEvent(id);
      const label = eventPriceText({ price, rsvp_tiers, full_tiers }, String);
      return [events.some((event: any) => event.id === id), label === 'FREE'];
    };
    const take = (tier: string) =>
      unwrap(anna.client.rpc('upsert_rsvp_tier', { p_event_id: id, p_user_id: anna.id, p_tier_id: tier }));
    const visible = [await isFree()];
    // Anna fills the free tier; the organiser's attempt to clear full_tiers has no effect. A
    // second place makes the event free, and removing it ends that. Then Anna moves to the paid
    // tier, which frees the place, moves back, and finally deletes her RSVP.
    for (const step of [
      () => take('early'),
      () => change({ full_tiers: [] }),
      () => change({ rsvp_tiers: tiers(2) }),
      () => change({ rsvp_tiers: tiers(1) }),
      () => take('door'),
      () => take('early'),
      () => unwrap(anna.client.from('event_rsvps').delete().eq('event_id', id)),
    ]) {
      // The steps build on each other, so they run one at a time, with the state recorded after
      // each.
      await step();
      visible.push(await isFree());
    }
    const [free, dear] = [
      [true, true],
      [false, false],
    ];
    expect(visible).toEqual([free, dear, dear, free, dear, free, dear, free]);
  });

  test('limits the response for any number of days or rows', async () => {
    const guest = backend.guest();
    // The extreme dates may give an error or a list. Only the size is limited, so missing data
    // counts as an empty list.
    for (const p_month of ['-infinity', 'infinity', '0001-01-01', '9999-12-31']) {
      const { data } = await guest.rpc('event_days', { p_month });
      expect((data ?? []).length).toBeLessThanOrEqual(52);
    }
    await backend.sql(
      `insert into events (author_id, title, event_date) select $1, 'Crowd', date '2032-01-01' + n from generate_series(0, 399) n`,
      [organiser.id],
    );
    const all = { p_from: '2032-01-01', p_to: 'infinity', p_limit: 1e9 };
    const page = await unwrap(guest.rpc('events_by_time', all));
    // There is one event a day for 400 days. The endless range is cut to 31 days, which gives 31
    // events, whatever limit is asked for.
    expect([page.total, page.events.length]).toEqual([31, 31]);
    // An endless start and a negative offset give an empty page instead of an error.
    const none = await unwrap(guest.rpc('events_by_time', { ...all, p_from: '-infinity', p_offset: -5 }));
    expect(none.total).toBe(0);
    await backend.sql(`delete from events where title = 'Crowd'`);
  });

  test('events_by_time lists events within 100 km first on each day, and past events last', async () => {
    const [first, second] = [daysAhead(0), daysAhead(1)];
    const soweto = { lat: -26.25, lon: 27.85 };
    const capeTown = { lat: -33.92, lon: 18.42 };
    const kind = { category: 'nearfirst' };
    const late = { event_time: '23:58', end_date: null, end_time: null };
    // Today's times run against the distance: 'Nowhere' at 23:57, 'Far' at 23:58, 'Near' at 23:59.
    // A list sorted only by time can't pass as one that puts near events first.
    await postEvent({ ...kind, ...late, title: 'Near', event_date: first, ...soweto, event_time: '23:59' });
    await postEvent({ ...kind, ...late, title: 'Far', event_date: first, ...capeTown });
    await postEvent({ ...kind, ...late, title: 'Nowhere', event_date: first, event_time: '23:57' });
    await postEvent({ ...kind, title: 'Far tomorrow', event_date: second, ...capeTown, event_time: '08:00' });
    await postEvent({ ...kind, title: 'Near tomorrow', event_date: second, ...soweto, event_time: '21:00' });
    await postEvent({
      ...kind,
      title: 'Over',
      event_date: second,
      ...soweto,
      event_time: '05:00',
      end_time: '06:00',
    });
    // Clears stands_last for all of them, so that it can't affect the order.
    await backend.sql(`update events set stands_last = false where category = 'nearfirst'`);
    const titles = async (more: object) => {
      const days = { p_from: first, p_to: first, p_categories: ['nearfirst'] };
      const { events } = await unwrap(backend.guest().rpc('events_by_time', { ...days, ...more }));
      return events.map(({ title }: any) => title);
    };
    const near = { p_lat: -26.2, p_lon: 28 };
    expect(await titles({})).toEqual(['Nowhere', 'Far', 'Near']);
    // The caller is about 16 km from 'Near', which moves to the front. The event without a place
    // isn't near, so it stays with the distant one in order of time. Pages use the same order.
    expect(await titles(near)).toEqual(['Near', 'Nowhere', 'Far']);
    expect(await titles({ ...near, p_limit: 1, p_offset: 1 })).toEqual(['Nowhere']);
    // Pretends that it is noon tomorrow. 'Over' ended at 06:00 by then, so it goes last although
    // it is near.
    const noon = { p_at: `${second}T12:00:00+02:00` };
    expect(await titles({ ...near, ...noon, p_from: second, p_to: second })).toEqual([
      'Near tomorrow',
      'Far tomorrow',
      'Over',
    ]);
    // Without that time, 'Over' hasn't happened yet and leads the near events of its day with its
    // start at 05:00. The days themselves stay in order.
    expect(await titles({ ...near, p_to: second })).toEqual([
      'Near',
      'Nowhere',
      'Far',
      'Over',
      'Near tomorrow',
      'Far tomorrow',
    ]);
  });

  test('shows at most five events of one host before those of others', async () => {
    const [day, shop] = ['2031-05-01', await backend.person('list.shop')];
    // Seven offers start hourly from 10:00 to 16:00, all before the concert at 20:00. By time
    // alone, the concert would be eighth.
    const offers = Array.from({ length: 7 }, (_, index) => ({
      title: `Offer ${index}`,
      event_time: `1${index}:00`,
    }));
    for (const offer of offers) await postEvent({ ...offer, event_date: day }, shop);
    await postEvent({ title: 'Concert', event_date: day, event_time: '20:00' });
    await backend.sql('update events set stands_last = false where event_date = $1', [day]);
    const titles = async (p_offset: number) => {
      const filters = { p_from: day, p_to: day, p_limit: 6, p_offset };
      return (await unwrap(backend.guest().rpc('events_by_time', filters))).events.map(
        ({ title }: any) => title,
      );
    };
    const firstTitles = offers.slice(0, 5).map(({ title }) => title);
    // The first page has five offers and then the concert. The two other offers aren't lost but
    // follow on the next page.
    expect([await titles(0), await titles(6)]).toEqual([
      [...firstTitles, 'Concert'],
      ['Offer 5', 'Offer 6'],
    ]);
  });

  test('omits hosts blocked by the caller from lists and counts', async () => {
    const day = daysAhead(1);
    const [me, host] = [await backend.person('list.reader'), await backend.person('list.host')];
    const location = { lat: -31.5, lon: 18.5 };
    const id = await postEvent({ event_date: day, title: 'Apart', category: 'apart', ...location }, host);
    // 999 likes and the two cleared flags lift the event high enough to appear in each list, even
    // in those with few places.
    await backend.sql(
      'update events set vibe_count = 999, by_newcomer = false, stands_last = false where id = $1',
      [id],
    );
    // Collects whether the event is in each list, and the totals that include it. It needs only a
    // client, so that a guest can be passed too.
    const readListings = async ({ client }: Pick<Person, 'client'>) => {
      const rows = async (name: string, args: object = {}) => {
        const matches = await unwrap(client.rpc(name, args));
        return matches.some((row: any) => row.id === id);
      };
      const days = await unwrap(client.rpc('event_days', { p_month: day }));
      const ofDay = await unwrap(client.rpc('events_by_time', { p_from: day, p_to: day, p_limit: 100 }));
      return {
        lists: [
          await rows('listed_events'),
          await rows('upcoming_by_day', { p_lat: 0, p_lon: 0 }),
          await rows('happening_now', { p_limit: 100 }),
          await rows('find_popular_spots'),
          await rows('popular_around', { p_lat: location.lat, p_lon: location.lon }),
          await rows('coming_events', { p_categories: ['apart'] }),
          // Searching for "tomorrow" finds only tomorrow's events.
          await rows('find_events', { p_text: 'tomorrow', p_day: { from: day, to: day, named: '' } }),
          ofDay.events.some((event: any) => event.id === id),
        ],
        counts: [
          days.find((entry: any) => entry.day === day)?.total ?? 0,
          ofDay.total,
          (await unwrap(client.rpc('scout_events'))).total,
          (await unwrap(client.rpc('event_category_counts', { p_filters: { all: null } })))[0].total,
        ],
      };
    };
    const suiting = async () =>
      (await unwrap(me.client.rpc('events_for_me', { p_tastes: [['apart']] }))).length;
    const before = await readListings(me);
    // The event must be in all lists before the block. Otherwise its absence afterwards would
    // prove nothing.
    expect(before.lists).toEqual(before.lists.map(() => true));
    expect(await suiting()).toBe(1);
    await unwrap(me.client.from('user_blocks').insert({ blocker_id: me.id, blocked_id: host.id }));
    expect(await suiting()).toBe(0);
    // The host has one event here, so each total falls by exactly 1. Those that kept counting it
    // would reveal a gap between number and list.
    expect(await readListings(me)).toEqual({
      lists: before.lists.map(() => false),
      counts: before.counts.map((count) => count - 1),
    });
    // The block affects only the caller's view: the host and guests still get the same lists and
    // totals.
    expect(await readListings(host)).toEqual(before);
    expect(await readListings({ client: backend.guest() })).toEqual(before);
  });

  test('suggests nearby accessible events, and distant ones only if very popular', async () => {
    const day = daysAhead(40);
    const me = await backend.person('planner');
    // Places an event the given number of kilometres north of the caller, as a degree of latitude
    // is about 111.2 km. The likes are set afterwards by SQL.
    const at = async (km: number, vibes: number, more: object = {}) => {
      const id = await postEvent({ event_date: day, lat: -22 + km / 111.2, lon: 30, ...more });
      await backend.sql('update events set vibe_count = $2 where id = $1', [id, vibes]);
      return id;
    };
    const [nearest, liked, region] = [await at(0, 1), await at(2, 5), await at(100, 9)];
    await at(200, 99);
    await at(1, 50, { status: 'cancelled' });
    // This event and the three below are 1 km away with 50 likes, more than any expected one, so
    // each would be first if it weren't left out: for being full, the caller's own, declined, or
    // by a host who blocked the caller.
    const full = await at(1, 50, { capacity: 1 });
    await backend.sql('update events set going = 1 where id = $1', [full]);
    const [ownEvent, declinedEvent, blockersEvent] = [await at(1, 50), await at(1, 50), await at(1, 50)];
    const troll = await backend.person('planner.troll');
    await backend.sql('update events set author_id = $2 where id = $1', [ownEvent, me.id]);
    await backend.sql('update events set author_id = $2 where id = $1', [blockersEvent, troll.id]);
    await backend.insert('event_rsvps', { event_id: declinedEvent, user_id: me.id, status: 'not_going' });
    await backend.insert('user_blocks', { blocker_id: troll.id, blocked_id: me.id });
    const matches = async (bounds: object) =>
      (await unwrap(me.client.rpc('events_to_plan', { p_from: day, p_to: day, ...bounds }))).map(
        (event: any) => event.id,
      );
    // Sorted by likes, 9, 5 and 1, not by distance. The event 200 km away is missing in spite of
    // its 99 likes.
    expect(await matches({ p_lat: -22, p_lon: 30 })).toEqual([region, liked, nearest]);
    for (let more = 0; more < 3; more++) await at(100, 20);
    // Four events at 100 km now have more likes than the 5 of 'liked', but it keeps the last of
    // the four places, so distant ones can't fill the whole list.
    expect((await matches({ p_lat: -22, p_lon: 30 })).at(-1)).toBe(liked);
    expect(await matches({ p_lat: -22, p_lon: 30 })).toHaveLength(4);
    // The event started the day before.
    const festival = await at(1, 60, { event_date: daysAhead(39), end_date: daysAhead(41) });
    expect((await matches({ p_lat: -22, p_lon: 30 }))[0]).toBe(festival);
    expect((await backend.guest().rpc('events_to_plan', { p_from: day, p_to: day })).error).not.toBeNull();
  });

  test('trending and rising events follow recent activity', async () => {
    const [hot, steady, fading] = [
      await postEvent({ event_date: daysAhead(1) }),
      await postEvent(),
      await postEvent(),
    ];
    const fans = await backend.people('fan_0', 'fan_1', 'fan_2', 'fan_3', 'fan_4');
    // Adds a like with a date in the past, which the comparison of recent and older activity
    // needs. The user is given as an index into fans.
    const like = (id: string, who: number, daysAgo: number) =>
      backend.sql(
        `insert into event_vibes (event_id, user_id, created_at) values ($1, $2, now() - make_interval(days => $3))`,
        [id, fans[who].id, daysAgo],
      );
    for (const who of [0, 1, 2, 3, 4]) await like(hot, who, 0);
    for (const who of [0, 1]) await like(fading, who, 4);
    await like(steady, 0, 1);
    await like(steady, 1, 4);
    const rising = await unwrap(backend.guest().rpc('get_rising_events', { p_limit: 100 }));
    expect(rising[0]).toEqual({ event_id: hot, momentum: 6 });
    // With one like yesterday and one four days ago, interest in 'steady' isn't growing, so it
    // must not count as rising.
    expect(rising.map((r: any) => r.event_id)).not.toEqual(expect.arrayContaining([steady]));
    const festival = await postEvent({ event_date: daysAhead(-2), end_date: daysAhead(1) });
    // The festival has no likes here, but 500 people present, which is enough to be among the hot
    // events while it runs.
    await backend.sql('update events set here_count = 500 where id = $1', [festival]);
    const ids = (await unwrap(backend.guest().rpc('get_hot_event_ids'))).map((r: any) => r.event_id);
    expect(ids).toEqual(expect.arrayContaining([hot, festival]));
    const [first] = await unwrap(backend.guest().rpc('find_popular_spots'));
    expect(first).toMatchObject({ rank: 1, title: 'Rooftop jazz' });
  });

  test('a festival trends until its end, an exhibition by its likes', async () => {
    const since = (days: number, remainingDays: number) =>
      postEvent({ event_date: daysAhead(-days), event_time: '10:00', end_date: daysAhead(remainingDays) });
    const [festival, exhibition, over] = [await since(2, 0), await since(20, 5), await since(3, -1)];
    await backend.sql('update events set vibe_count = 20 where id = $1', [exhibition]);
    const rows = await unwrap(backend.guest().rpc('find_popular_spots', { limit_count: 100 }));
    const heat = (id: string) => rows.find((row: any) => row.id === id)?.heat;
    // The festival in its last hours is hotter than the exhibition, 40 against 24, although only
    // the exhibition was given likes. The event that ended yesterday isn't in the rows, so its
    // heat is undefined.
    expect([heat(festival), heat(exhibition), heat(over)]).toEqual([40, 24, undefined]);
  });
});
