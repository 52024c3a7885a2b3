/*
 * Runs SQL and client calls against a backend started with the data set 'world' and checks that
 * the stored demo data agrees with itself. One backend is started for all tests and stopped at the
 * end, so what a test changes is still there for the tests after it. The tests disturb the data by
 * cancelling an event, setting its dates back or setting its clock, let the database functions in
 * the schema demo move it again, and then compare it with a snapshot or with values recomputed
 * from the rows.
 */
import { startBackend, type TestBackend } from '../../server/testing';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startBackend('world');
}, 60_000);
afterAll(() => backend.stop());

/**
 * Each entry holds a table, its counter column and the tail of a FROM clause that yields the rows
 * to count. In that tail, c is the row that carries the counter and r a counted row. For
 * here_count, generate_series turns the number from app.count_here into that many rows (3 gives 3
 * rows, 0 gives none), so one count(*) query fits all entries.
 */
const COUNTERS = [
  ['events', 'going', `event_rsvps r where r.event_id = c.id and r.status = 'going'`],
  ['events', 'rsvp_count', `event_rsvps r where r.event_id = c.id and r.status in ('going', 'maybe')`],
  ['events', 'vibe_count', 'event_vibes r where r.event_id = c.id'],
  ['events', 'echo_count', 'echoes r where r.event_id = c.id'],
  ['events', 'touchdown_count', 'live_checkins r where r.event_id = c.id'],
  ['events', 'here_count', 'generate_series(1, app.count_here(c)) r'],
  ['events', 'tour_stops', `events r where r.series_id = c.series_id and r.status = 'published'`],
  ['profiles', 'followers_count', 'follows r where r.following_id = c.id'],
  ['reels', 'like_count', 'reel_likes r where r.reel_id = c.id'],
  ['clubs', 'members_count', 'club_memberships r where r.club_id = c.id and r.is_active'],
];

/**
 * Asks, for each entry, for the rows whose stored counter differs from a fresh count, and expects
 * none. The column name is part of the compared pair so that a failure says which counter is
 * wrong. An event without a series counts 0 stops, because comparing a null series_id is never
 * true.
 */
const expectTrueCounters = async () => {
  await backend.runJobs(); // updates the counters for ticket scans
  for (const [table, column, rows] of COUNTERS)
    expect([
      column,
      await backend.sql(`select c.id from ${table} c where c.${column} <> (select count(*) from ${rows})`),
    ]).toEqual([column, []]);
  // An event whose capacity is null passes, since a comparison with null selects no row.
  expect(await backend.sql('select title from events where going > capacity')).toEqual([]);
};

/**
 * Summarises where the published events lie relative to app.today(). In Postgres dow 6 is
 * Saturday, so astray counts the 'Run the Ridge' events that fall on another day. The casts to int
 * matter because count(*) is a bigint, which database drivers often return as text.
 */
const around = () =>
  backend.sql(`
    select count(*) filter (where event_date = app.today())::int as today,
      count(*) filter (where event_date = app.today() + 1)::int as tomorrow,
      count(*) filter (where event_date > app.today())::int as coming,
      count(*) filter (where extract(dow from event_date) <> 6 and title = 'Run the Ridge')::int as astray
    from events where status = 'published'`);

test('counters match their rows, also while users are at events', async () => {
  await expectTrueCounters();
  await backend.sql('select demo.breathe()');
  await expectTrueCounters();
  const [stop] = await backend.sql(
    `select id, tour_stops from events where series_id = demo.id('tour') limit 1`,
  );
  // With more than one published stop, cancelling one leaves others whose tour_stops must go down
  // too. The cancelled stop is compared as well, since the counter query doesn't filter c by
  // status.
  expect(stop.tour_stops).toBeGreaterThan(1);
  await backend.sql(`update events set status = 'cancelled' where id = $1`, [stop.id]);
  await expectTrueCounters();
  // Restores the stop, because the following tests use the same database.
  await backend.sql(`update events set status = 'published' where id = $1`, [stop.id]);
});

test('every stored picture and video exists', async () => {
  // Picks the columns that can hold a URL: text, jsonb and arrays of real tables. Views are left
  // out because they'd only repeat the values of their tables.
  const columns = await backend.sql(`
    select c.table_name, c.column_name from information_schema.columns c
    join information_schema.tables t using (table_schema, table_name)
    where table_schema = 'public' and table_type = 'BASE TABLE' and data_type in ('text', 'jsonb', 'ARRAY')`);
  // A set, so a picture used by many rows is requested once.
  const found = new Set<string>();
  for (const { table_name, column_name } of columns) {
    // The flag 'g' gives one row per match, so several URLs in one jsonb value are all found. The
    // pattern stops at a double quote, which ends a string in jsonb text. Table and column names
    // can't be bound as parameters, so they're put into the query text.
    const rows = await backend.sql(
      `select distinct m[1] as url from ${table_name}, regexp_matches(${column_name}::text, '(https?://[^"]+[.](?:webp|mp4))', 'g') m`,
    );
    for (const { url } of rows) found.add(url);
  }
  // Without a minimum, a pattern that matches nothing would let the test pass with no request
  // made.
  expect(found.size).toBeGreaterThan(150);
  const responses = await Promise.all(
    [...found].map(async (url) => [url, (await fetch(url)).headers.get('content-type')]),
  );
  // Judges by content type, so an HTML page sent in place of a picture fails too. A missing header
  // is null, which String turns into 'null', and that doesn't match either.
  expect(responses.filter(([, type]) => !/^(image\/webp|video\/mp4)$/.test(String(type)))).toEqual([]);
});

test('after a break of days, the demo data moves to the current date', async () => {
  const [before] = await around();
  expect(before).toMatchObject({ astray: 0, today: expect.any(Number) });
  // Enough events today and tomorrow make the comparison with this snapshot at the end meaningful.
  expect(Math.min(before.today, before.tomorrow)).toBeGreaterThan(5);

  // Pretends that the demo data was last opened 9 days and some hours ago.
  await backend.sql(`
    do $$ begin
      set local session_replication_role = replica;
      update events set event_date = event_date + 9;
      perform demo.move_days(-9, interval '-9 days');
      -- Nine days aren't whole weeks, so events on a fixed weekday were two days off.
      update events set event_date = event_date - 9, end_date = end_date - 9, ends_on = ends_on - 2;
      insert into notifications (recipient_id, event_id, type, title, body)
        select author_id, id, 'event_day', 'Today', title from events where id = demo.event('kasi-market');
      update demo.world set today = today - 9, told_at = told_at - interval '9 days 5 hours';
    end $$`);
  // If today's number were still the same, the setup would have moved nothing noticeable and the
  // roll would prove nothing.
  expect((await around())[0].today).not.toBe(before.today);
  await backend.sql('select demo.roll($1)', [backend.url]);

  // All four numbers must return, including astray at 0. Nine days are one week and two days, so
  // moving everything by nine days alone would leave the weekday events two days off.
  expect(await around()).toEqual([before]);
  // The 'event_day' notice inserted above belongs to the day that has passed, so it must be gone.
  expect(await backend.sql(`select body from notifications where type = 'event_day'`)).toEqual([]);
  // "is distinct from" also reports a row where just one side is null, which <> would pass over.
  expect(
    await backend.sql('select title from events e where ends_on is distinct from app.last_event_day(e)'),
  ).toEqual([]);
  await expectTrueCounters();
  // The start of a match is stored in the event, in sport_matches and in the jsonb match_card. All
  // three have to move by the same amount.
  expect(
    await backend.sql(`select title from events e join sport_matches m on m.event_id = e.id
      where m.scheduled_at <> app.event_start(e) or (match_card ->> 'scheduled_at')::timestamptz <> m.scheduled_at`),
  ).toEqual([]);
  expect(
    await backend.sql(`select title from events e join live_checkins c on c.event_id = e.id
      where c.checked_in_at not between app.event_start(e) and app.event_end(e)`),
  ).toEqual([]);
  // Moving rows forward must not carry any past the present moment.
  for (const table of [
    'messages',
    'notifications',
    'echoes',
    'event_rsvps',
    'live_checkins',
    'event_ratings',
  ])
    expect([table, await backend.sql(`select id from ${table} where created_at > now()`)]).toEqual([
      table,
      [],
    ]);
  // Together with the check for future rows, this places the newest message within the last 24
  // hours. An empty table gives null, which fails too.
  const [talk] = await backend.sql(
    `select now() - max(created_at) < interval '1 day' as fresh from messages`,
  );
  expect(talk.fresh).toBe(true);
});

test('set_clock moves all dates together, over midnight and back', async () => {
  // The ten minutes in the insert below choose the right evening. At 14:00 the sum is still today,
  // so the event is dated tomorrow at 00:10. At 23:55 the sum is 00:05 of the next day, so the
  // event gets the day after that, because 23:50 today is already over.
  const host = await backend.person('late.host');
  // The first event that starts after the clock is next set to 23:50.
  const [night] = await backend.sql(
    `insert into events (author_id, title, event_date, event_time, end_time, end_date, recurrence_days, schedule)
    values ($1, 'After midnight', (app.local_time() + interval '10 minutes')::date + 1, '00:10', '03:00', (app.local_time() + interval '10 minutes')::date + 1,
      array[extract(dow from (app.local_time() + interval '10 minutes')::date + 1)::integer], '[{"day":1,"time":"01:30","title":"Last set"}]') returning id`,
    [host.id],
  );
  await backend.insert('event_reminders', {
    user_id: host.id,
    event_id: night.id,
    remind_at: '2099-01-01T00:00Z',
  });
  // A repeated event whose event_date is seven days after its first_date. Both must move together
  // to keep that distance.
  const secondNight = await backend.insert('events', {
    author_id: host.id,
    title: 'Every week',
    event_date: '2099-01-08',
    first_date: '2099-01-01',
  });
  // Snapshot of absolute starts and ends, ordered by id so that two snapshots can be compared row
  // by row. The repeated event above has a first_date and is left out here; its dates are checked
  // separately.
  const world = () =>
    backend.sql(`select e.id, app.event_start(e) as starts, app.event_end(e) as ends, event_time, schedule,
        recurrence_days, match_card, next_occurrence - event_date as next from events e
      where e.id <> demo.event('derby') and e.first_date is null order by e.id`);
  const before = await world();

  const [{ shown: clockTime }] = await backend.sql(`select demo.set_clock('23:50')::text as shown`);
  expect(clockTime).toMatch(/ 23:50:00$/);
  // From 23:50 to 00:10 are 20 minutes, less the seconds already gone. For minutes_in, adding a
  // day and taking the remainder keeps the distance positive when midnight lies between: a start
  // at 23:30 and an item at 00:50 give -81600 seconds, then 4800, which is 80 minutes.
  const [lateNight] = await backend.sql(
    `select extract(epoch from app.event_start(e) - now()) / 60 between 18.5 and 20 as begins_soon, -- seconds have passed since the clock was set
      round(extract(epoch from app.event_end(e) - app.event_start(e)) / 60)::int as minutes_long,
      (extract(epoch from (schedule -> 0 ->> 'time')::time - event_time::time)::int + 86400) % 86400 / 60 as minutes_in,
      recurrence_days[1] = extract(dow from event_date) as same_weekday
    from events e where id = $1`,
    [night.id],
  );
  // 00:10 to 03:00 are 170 minutes, and 00:10 to 01:30 are 80.
  expect(lateNight).toEqual({ begins_soon: true, minutes_long: 170, minutes_in: 80, same_weekday: true });

  // Shift by a single day, where rows that are unique per day could collide.
  await backend.sql(`select demo.set_clock('+1 day')`);
  await backend.sql(`select demo.set_clock('+6 days')`);
  await expectTrueCounters();
  expect(
    await backend.sql(`select title from events e join sport_matches m on m.event_id = e.id
      where m.scheduled_at <> app.event_start(e) or (match_card ->> 'scheduled_at')::timestamptz <> m.scheduled_at`),
  ).toEqual([]);
  const [later] = await backend.sql('select event_date - first_date as days from events where id = $1', [
    secondNight,
  ]);
  expect(later.days).toBe(7);

  // Written while the data is shifted, so the way back has to treat a row that didn't exist when
  // the clock was set. It must not end up later than now().
  await backend.sql(`insert into echoes (event_id, user_id, body) values ($1, $2, 'Was it only a dream?')`, [
    night.id,
    host.id,
  ]);
  // The same call that catches up after a break also takes back set_clock, to the exact start and
  // end of each event in the snapshot.
  await backend.sql('select demo.roll($1)', [backend.url]);
  expect(await world()).toEqual(before);
  expect(await backend.sql('select id from echoes where created_at > now()')).toEqual([]);
});

test('the three demo accounts can sign in with their roles', async () => {
  const accounts = await backend.sql('select * from demo.accounts order by role');
  expect(accounts.map(({ role }) => role)).toEqual(['admin', 'member', 'organiser']);
  const found = [];
  for (const { email, password } of accounts) {
    // A new client per account, so no session carries over to the next sign-in.
    const client = backend.guest();
    const { data, error } = await client.auth.signInWithPassword({ email, password });
    expect(error).toBeNull();
    const { data: me } = await client.rpc('my_profile').select('role').single();
    // Asks for the number of the account's own events from the current UTC date on. With head set,
    // the count comes without any rows.
    const { count } = await client
      .from('events')
      .select('id', { count: 'exact', head: true })
      .eq('author_id', data.user!.id)
      .gte('event_date', new Date().toISOString().slice(0, 10));
    found.push([(me as { role: string | null }).role, Number(count) > 0]);
  }
  // In the order of the accounts above. The member and the organiser have no role in their
  // profile, but both have upcoming events.
  expect(found).toEqual([
    ['admin', false],
    [null, true],
    [null, true],
  ]);
});

test('attendees of running events have a ticket scan', async () => {
  // After 22:30, `demo.set_clock('22:30')` would move to the next evening.
  await backend.sql(
    `select case when app.local_time()::time < '22:30' then demo.set_clock('22:30')::text else demo.breathe()::text end`,
  );
  // The left join leaves c.id null for a Touch Down without a ticket scan, which is what outside
  // counts.
  const [{ here, outside }] = await backend.sql(`
    select count(*)::int as here, count(*) filter (where c.id is null)::int as outside
    from live_checkins l join events e on e.id = l.event_id
    left join event_checkins c on c.event_id = l.event_id and c.user_id = l.user_id
    where now() between app.event_start(e) and app.event_end(e) and l.expires_at > now()`);
  // More than 20 people must be there, otherwise 0 outside would also be true of an empty evening.
  expect(here).toBeGreaterThan(20);
  expect(outside).toBe(0);

  // The demo users have a Touch Down, but can still show their ticket at the door.
  const [{ id }] = await backend.sql(`
    select e.id from events e where now() between app.event_start(e) and app.event_end(e) and e.status = 'published'
    order by e.capacity is not null, e.here_count desc limit 1`);
  // Removes what the demo data may already hold for this user at the event, so the RSVP and the
  // Touch Down below are the user's only rows there.
  for (const table of ['event_checkins', 'live_checkins', 'event_rsvps'])
    await backend.sql(`delete from ${table} where event_id = $1 and user_id = demo.person('thandi.m')`, [id]);
  await backend.sql(
    `insert into event_rsvps (event_id, user_id, status) values ($1, demo.person('thandi.m'), 'going')`,
    [id],
  );
  await backend.sql(`insert into live_checkins (event_id, user_id) values ($1, demo.person('thandi.m'))`, [
    id,
  ]);
  // This call has to leave the user without a ticket scan, although the rest of the test expects
  // scans for the other attendees.
  await backend.sql('select demo.breathe()');
  // A select without columns still returns one empty object per row, so an empty list means that
  // no scan exists.
  const checkinQuery = `select from event_checkins where event_id = $1 and user_id = demo.person('thandi.m')`;
  expect(await backend.sql(checkinQuery, [id])).toEqual([]);
});
