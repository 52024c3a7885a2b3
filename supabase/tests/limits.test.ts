import { randomUUID } from 'node:crypto';
import { type Person, startBackend, type TestBackend } from '../../server/testing';
import { MAX_LENGTHS } from '../../src/core/text/limits';

let backend: TestBackend;
let ada: Person;
let ben: Person;
let event: string;

const letters = (count: number) => 'x'.repeat(count);
const many = <T>(count: number, entry: T) => Array(count).fill(entry) as T[];

beforeAll(async () => {
  backend = await startBackend();
  [ada, ben] = await backend.people('ada', 'ben');
  event = await backend.insert('events', { author_id: ben.id, title: 'Jazz' });
  await backend.insert('business_profiles', { id: 'shop', user_id: ada.id, business_name: 'Shop' });
  await ada.client.rpc('create_crew', { p_name: 'Squad' });
}, 60_000);
afterAll(() => backend?.stop());

/** For each column, the largest value allowed and one just above the limit. */
const rows: [table: string, column: string, fits: unknown, tooMuch: unknown, rest?: object][] = [
  ['events', 'title', letters(200), letters(201)],
  ['events', 'description', letters(5000), letters(9_000_000)],
  ['events', 'venue_name', letters(200), letters(201)],
  ['events', 'price', 'FREE', letters(5001)],
  ['events', 'price_min', 99_999, 1e300],
  ['events', 'categories', many(100, 'music'), many(101, 'music')],
  ['events', 'categories', [], [null]],
  ['events', 'tags', ['loud'], {}],
  ['events', 'tags', [], [null]],
  ['events', 'tags', null, [['loud']]],
  ['events', 'media', [{ type: 'image' }], [null]],
  ['events', 'media', many(30, { type: letters(300) }), many(101, { type: 'image' })],
  ['events', 'media_urls', [], [7]],
  ['events', 'rsvp_tiers', [{ id: 'vip', name: 'VIP', price: 100 }], [{ id: 'vip', name: { en: 'VIP' } }]],
  ['events', 'schedule', many(100, { time: '20:00', title: letters(60), notes: letters(200) }), 'later'],
  ['events', 'audience', { genders: ['women'] }, ['women']],
  ['events', 'event_date', '2099-12-30', '2400-01-01'],
  ['events', 'end_date', '2099-12-30', '2400-01-01'],
  ['events', 'event_date', null, 'infinity'],
  ['events', 'lat', -90, -90.1],
  ['events', 'capacity', 999_999_999, 2_000_000_000],
  ['events', 'recurrence_interval', 6, 1001],
  ['events', 'lon', 180, 181],
  ['messages', 'body', letters(4000), letters(4001), { recipient_id: 'ben' }],
  ['messages', 'media_url', '', letters(2001), { recipient_id: 'ben' }],
  ['gig_posts', 'description', letters(2000), letters(2001), { title: 'Move a couch' }],
  ['ad_campaigns', 'subline', letters(200), letters(201), { business_id: 'shop', name: 'Mission' }],
  ['ad_campaigns', 'targeting', {}, { text: letters(8000) }, { business_id: 'shop', name: 'Mission' }],
  ['routes', 'steps', [{ title: 'Bar', icon: 'map-pin' }], [null], { title: 'Friday' }],
  ['surveys', 'expires_at', '2099-01-01', 'infinity', { question: 'Better?', options: ['Yes', 'No'] }],
  ['client_errors', 'context', { note: letters(7000) }, { note: letters(8001) }],
  ['analytics_events', 'props', {}, { count: many(500, 1e300) }, { event: 'opened' }],
];
test.each(rows)('limits size and format of %s.%s', async (table, column, validValue, tooMuch, ...[rest]) => {
  const store = (value: unknown) => {
    const row = { ...(table === 'events' && { title: 'Jazz' }), ...rest, [column]: value };
    if ('recipient_id' in row) row.recipient_id = ben.id;
    return ada.client.from(table).insert(row);
  };
  expect((await store(validValue)).error).toBeNull();
  expect((await store(tooMuch)).error).toMatchObject({
    code: '22023',
    message: expect.stringMatching(`^invalid input: ${column.replace(/_/g, ' ')}`),
  });
});

test.each([
  ['profiles', 'bio', 200],
  ['profiles', 'display_name', 60],
  ['profiles', 'career_description', 300],
  ['profiles', 'preferred_areas', 300],
  ['crews', 'name', 60],
  ['crews', 'description', 280],
])('limits %s.%s to %d characters in every encoding', async (table, column, maxLength) => {
  const store = (count: number) =>
    ada.client
      .from(table)
      .update({ [column]: 'é'.repeat(count) })
      .eq(table === 'crews' ? 'owner_id' : 'id', ada.id);
  expect((await store(maxLength)).error).toBeNull();
  expect((await store(maxLength + 1)).error?.message).toContain('invalid input');
  if (table === 'profiles')
    expect(
      (
        await ada.client.rpc('update_profile', {
          p_user_id: ada.id,
          p_updates: { [column]: letters(3_000_000) },
        })
      ).error?.message,
    ).toContain('invalid input');
});

test('rejects a short number that expands to an endless one', async () => {
  const send = (tags: string) =>
    fetch(`${backend.url}/rest/v1/events`, {
      method: 'POST',
      headers: {
        apikey: backend.anonKey,
        authorization: `Bearer ${ada.token}`,
        'content-type': 'application/json',
      },
      body: `{"title": "Jazz", "author_id": "${ada.id}", ${tags}}`,
    }).then((response) => response.status);
  expect(await send('"price_max": 1e100000')).toBe(400);
  expect(await send('"audience": {"most": 1e100000}')).toBe(400);
  expect(await send('"audience": {"most": 2}')).toBe(201);
});

test.each<[string, () => Record<string, unknown>]>([
  ['follows', () => ({ follower_id: ada.id, following_id: ben.id })],
  [
    'event_carpools',
    () => ({ event_id: event, driver_id: ada.id, seats_available: 1, departure_area: 'CBD' }),
  ],
  ['event_polls', () => ({ event_id: event, author_id: ada.id, question: 'Now?', options: ['Yes', 'No'] })],
])("a date in 2400 doesn't move a row to the top of %s", async (table, row) => {
  const newRow = { ...row(), id: crypto.randomUUID(), created_at: '2400-01-01T00:00Z' };
  expect((await ada.client.from(table).insert(newRow)).error).toBeNull();
  expect(
    await backend.sql(`select created_at <= now() as sound from ${table} where id = $1`, [newRow.id]),
  ).toEqual([{ sound: true }]);
});

test('the size limit of votes grows with the number of voters', async () => {
  const votes = JSON.stringify({ Yes: many(5000, ada.id) });
  await backend.insert('event_polls', {
    event_id: event,
    question: 'Encore?',
    options: '["Yes", "No"]',
    votes,
  });
});

test('rejects an extreme birth year, which would break the user search', async () => {
  const { error } = await ada.client.from('profiles').update({ birth_year: -2_147_483_648 }).eq('id', ada.id);
  expect(error?.message).toBe('invalid input: birth year is too large');
});

test('every text, list, JSON, number and position column has a limit', async () => {
  expect(
    await backend.sql(`
      select t.relname || '.' || a.attname as open
      from pg_class t join pg_attribute a on a.attrelid = t.oid and a.attnum > 0 and not a.attisdropped
      where t.relnamespace = 'public'::regnamespace and t.relkind = 'r'
        and (a.atttypid::regtype::text ~ '^(text|character varying|jsonb?|bytea|integer|numeric|double precision)$' or a.atttypid::regtype::text like '%[]')
        and t.relname || '.' || a.attname <> 'event_polls.votes'
        and not exists (select from pg_constraint c where c.conrelid = t.oid and c.conname = 'limits' and a.attnum = any (c.conkey))
        and not exists (select from pg_trigger c where c.tgrelid = t.oid and c.tgname = 't10_check_limits' and a.attnum = any (c.tgattr))`),
  ).toEqual([]);
});

test('form inputs respect the column limits', async () => {
  for (const [columnPath, maxLength] of Object.entries(MAX_LENGTHS)) {
    const [{ why }] = await backend.sql(
      `select why from app.column_limit($1, $2, 'text')`,
      columnPath.split('.'),
    );
    expect([columnPath, Number(/\d+/.exec(why)) >= maxLength]).toEqual([columnPath, true]);
  }
});

test("limits a user to 50 events a day; retries don't count", async () => {
  const poster = await backend.person('poster');
  const post = (count: number) =>
    poster.client
      .from('events')
      .insert(many(count, { title: 'Stop', series_id: event }))
      .select('id');
  const [first] = (await post(48)).data!;
  expect((await post(3)).error?.message).toMatch(/^permission denied: .*50/);
  const responses = await Promise.all([1, 2, 3, 4].map(() => post(1)));
  expect(responses.filter(({ error }) => !error)).toHaveLength(2);
  expect((await poster.client.from('events').upsert({ id: first.id, title: 'Moved' })).error).toBeNull();
  await backend.sql(`update events set created_at = created_at - interval '1 day' where id = $1`, [first.id]);
  expect((await post(1)).error).toBeNull();
  // Automatically posted nights of a recurring event don't count towards the limit.
  await backend.sql('update events set first_date = current_date where author_id = $1', [poster.id]);
  expect((await post(1)).error).toBeNull();
});

describe('quotas', () => {
  const countRows = async (table: string, where = 'true') =>
    Number((await backend.sql(`select count(*) from ${table} where ${where}`))[0].count);
  const tooMuch = /^permission denied: you have reached the hourly limit/;
  const anHourLater = () => backend.sql(`update app.quotas set since = since - interval '1 hour'`);

  test('limit a user to 60 rows an hour, in one or many requests', async () => {
    const flooder = await backend.person('flooder');
    const echo = (count: number) =>
      flooder.client
        .from('echoes')
        .insert(many(count, { event_id: event, user_id: flooder.id, body: 'Buy now' }))
        .then(({ error }) => error?.message);
    expect(await echo(1000)).toMatch(tooMuch);
    expect(await countRows('echoes')).toBe(0);
    const responses = await Promise.all([1, 2, 3, 4, 5, 6].map(() => echo(25)));
    expect(responses.filter((refusal) => !refusal)).toHaveLength(2);
    expect([await echo(10), await echo(1)]).toEqual([undefined, expect.stringMatching(tooMuch)]);
    await anHourLater();
    expect(await echo(1)).toBeUndefined();

    // The limit also applies to rows inserted by functions. Updates without a change don't count.
    for (let name = 0; name < 60; name++) await flooder.client.rpc('create_crew', { p_name: 'Spam' });
    expect((await flooder.client.rpc('create_crew', { p_name: 'Spam' })).error?.message).toMatch(tooMuch);
    const taste = () => flooder.client.from('user_deep_profile').upsert({ user_id: flooder.id });
    for (let times = 0; times < 62; times++) expect((await taste()).error).toBeNull();
  });

  test('allow checking in a large crowd and notifying all guests', async () => {
    const hall = await backend.insert('events', {
      author_id: ben.id,
      title: 'Hall',
      event_date: new Date(Date.now() + 7_200_000).toISOString().slice(0, 10),
      event_time: '00:00',
    });
    const guests = await backend.sql(
      `with guests as (
         insert into auth.users (id, email) select gen_random_uuid(), 'hall' || n || '@example.com' from generate_series(1, 200) n
         returning id)
       insert into event_rsvps (event_id, user_id, status) select $1, id, 'going' from guests returning id`,
      [hall],
    );
    // Admissions have a higher limit than most tables.
    const admissions = guests
      .slice(0, 70)
      .map(({ id }) =>
        ben.client.rpc('check_in_attendee', { p_id: id, p_event_id: hall, p_text: id.slice(0, 8) }),
      );
    const admitted = (await Promise.all(admissions)).filter(({ data }: any) => data?.admission_id);
    expect(admitted).toHaveLength(70);
    // A large festival scans with several phones signed in to the host's account.
    await backend.sql(
      `update app.quotas set amount = 4000 where user_key = $1 and resource = 'event_checkins'`,
      [ben.id],
    );
    const p_text = guests[70].id.slice(0, 8);
    const { data } = await ben.client.rpc('check_in_attendee', {
      p_id: randomUUID(),
      p_event_id: hall,
      p_text,
    });
    expect(data).toMatchObject({ refusal: null });
    expect((await ben.client.rpc('cancel_event', { p_event_id: hall, p_caller_id: ben.id })).data).toBe(200);
  });

  test('allow more than 60 gifts in an evening', async () => {
    const fan = await backend.person('generous_fan');
    await backend.insert('coin_ledger', { user_id: fan.id, amount: 100_000, reason: 'payment' });
    const [gift] = await backend.sql('select id, coin_cost from gift_registry order by coin_cost limit 1');
    for (let giftIndex = 0; giftIndex < 65; giftIndex++)
      expect(
        (
          await fan.client.rpc('process_gift', {
            p_id: randomUUID(),
            p_sender_id: fan.id,
            p_host_id: ben.id,
            p_event_id: event,
            p_gift_id: gift.id,
            p_price: gift.coin_cost,
          })
        ).error,
      ).toBeNull();
  });

  test('cover every table that users can write to', async () => {
    expect(
      await backend.sql(`
        select c.relname from pg_class c
        where c.relnamespace = 'public'::regnamespace and c.relkind = 'r'
          and not exists (select from pg_trigger t where t.tgrelid = c.oid and t.tgname = 't30_limit_rows')
        order by 1`),
    ).toEqual(
      ['activity_feed', 'campaign_analytics', 'event_removals', 'event_traffic_routes', 'notifications'].map(
        (relname) => ({ relname }),
      ),
    );
    expect(
      await backend.sql(
        `select name from app.hourly_row_limits where to_regclass('public.' || name) is null`,
      ),
    ).toEqual([]);
  });

  test('silently limit logs to 20 rows a request and 1,000 a day', async () => {
    const log = async (client: Person['client'], count: number) => {
      const before = await countRows('analytics_events');
      expect(
        (await client.from('analytics_events').insert(many(count, { event: 'flood' }))).error,
      ).toBeNull();
      return (await countRows('analytics_events')) - before;
    };
    expect([await log(backend.guest(), 50), await log(ada.client, 50)]).toEqual([20, 20]);
    await backend.sql(
      `update app.quotas set amount = 995 where resource = 'logs' and user_key = '127.0.0.1/32'`,
    );
    expect([await log(backend.guest(), 20), await log(ada.client, 20)]).toEqual([5, 20]);
    const addressOf = async (headers: object) =>
      (
        await backend.sql(
          `select app.client_ip_network() as address from (select set_config('request.headers', $1, false) offset 0) sent`,
          [JSON.stringify(headers)],
        )
      )[0].address;
    expect(await addressOf({ 'x-forwarded-for': 'made up, 2001:db8:1:2:3::4' })).toBe('2001:db8:1:2::/64');
    expect(await addressOf({ 'x-forwarded-for': 'made up' })).toBeNull();
  });

  test('limit a user to 1 GB a day, deleted files included', async () => {
    const picture = new Blob([Uint8Array.from([0xff, 0xd8, 0xff, 0xe0])], { type: 'image/jpeg' });
    const upload = async () =>
      (await ada.client.storage.from('avatars').upload(`${ada.folder}/a.jpg`, picture, { upsert: true }))
        .error;
    expect(await upload()).toBeNull();
    await ada.client.storage.from('avatars').remove([`${ada.folder}/a.jpg`]);
    const [{ amount }] = await backend.sql(`select amount::int from app.quotas where resource = 'bytes'`);
    expect(amount).toBe(4);
    await backend.sql(`update app.quotas set amount = 1000000000 where resource = 'bytes'`);
    expect(await upload()).not.toBeNull();
    expect((await ada.client.rpc('new_folder')).error?.message).toMatch(
      /^permission denied: you have stored 1 GB today/,
    );
  });
});
