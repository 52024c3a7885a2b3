import { startBackend, type TestBackend } from '../../server/testing';
import { MOST } from '../../src/core/text/limits';

type Person = Awaited<ReturnType<TestBackend['person']>>;

let backend: TestBackend;
let ada: Person;
let ben: Person;
let event: string;

const letters = (count: number) => 'x'.repeat(count);
const many = <T>(count: number, entry: T) => Array(count).fill(entry) as T[];

beforeAll(async () => {
  backend = await startBackend();
  [ada, ben] = await Promise.all([backend.person('ada'), backend.person('ben')]);
  event = await backend.insert('events', { author_id: ben.id, title: 'Jazz' });
  await backend.insert('business_profiles', { id: 'shop', user_id: ada.id, business_name: 'Shop' });
  await ada.client.rpc('create_crew', { p_name: 'Squad' });
}, 60_000);
afterAll(() => backend?.stop());

/** What is stored at most, and the same a little larger. */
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
  ['events', 'match_card', { home: { name: 'Stars' } }, { home: letters(3_000_000) }],
  ['events', 'audience', { genders: ['women'] }, ['women']],
  ['events', 'event_date', '2099-12-31', '2400-01-01'],
  ['events', 'end_date', '2020-01-01', '1999-12-31'],
  ['events', 'event_date', null, 'infinity'],
  ['events', 'lat', -90, -90.1],
  ['events', 'capacity', 999_999_999, 2_000_000_000],
  ['events', 'recurrence_interval', 6, 1001],
  ['events', 'lon', 180, 181],
  ['messages', 'body', letters(4000), letters(4001), { recipient_id: 'ben' }],
  ['messages', 'media_url', '', letters(2001), { recipient_id: 'ben' }],
  ['gig_posts', 'description', letters(2000), letters(2001), { title: 'Move a couch' }],
  ['ad_campaigns', 'subline', letters(2000), letters(2001), { business_id: 'shop', name: 'Mission' }],
  ['ad_campaigns', 'targeting', {}, { text: letters(100_000) }, { business_id: 'shop', name: 'Mission' }],
  ['routes', 'steps', [{ title: 'Bar', icon: 'map-pin' }], [null], { title: 'Friday' }],
  ['surveys', 'expires_at', '2027-01-01', 'infinity', { question: 'Better?' }],
  ['client_errors', 'context', { note: letters(7000) }, { note: letters(8001) }],
  ['analytics_events', 'props', {}, { count: many(500, 1e300) }, { event: 'opened' }],
];
test.each(rows)('%s.%s has a size and a form', async (table, column, fits, tooMuch, ...[rest]) => {
  const store = (value: unknown) => {
    const row = { ...(table === 'events' && { title: 'Jazz' }), ...rest, [column]: value };
    if ('recipient_id' in row) row.recipient_id = ben.id;
    return ada.client.from(table).insert(row);
  };
  expect((await store(fits)).error).toBeNull();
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
])('%s.%s holds %d letters, whatever way they come', async (table, column, most) => {
  const store = (count: number) =>
    ada.client
      .from(table)
      .update({ [column]: 'é'.repeat(count) })
      .eq(table === 'crews' ? 'owner_id' : 'id', ada.id);
  expect((await store(most)).error).toBeNull();
  expect((await store(most + 1)).error?.message).toContain('invalid input');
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

test('a number that is short as sent and endless as read is refused', async () => {
  const send = (tags: string) =>
    fetch(`${backend.url}/rest/v1/events`, {
      method: 'POST',
      headers: {
        apikey: backend.anonKey,
        authorization: `Bearer ${ada.token}`,
        'content-type': 'application/json',
      },
      body: `{"title": "Jazz", "author_id": "${ada.id}", ${tags}}`,
    }).then((answer) => answer.status);
  expect(await send('"price_max": 1e100000')).toBe(400);
  expect(await send('"match_card": {"home_score": 1e100000}')).toBe(400);
  expect(await send('"match_card": {"home_score": 2}')).toBe(201);
});

test('the votes of a poll grow with its voters', async () => {
  const votes = JSON.stringify({ Yes: many(5000, ada.id) });
  await backend.insert('event_polls', {
    event_id: event,
    question: 'Encore?',
    options: '["Yes", "No"]',
    votes,
  });
});

test('nobody keeps others from finding people by a number that no sum takes', async () => {
  const { error } = await ada.client.from('profiles').update({ birth_year: -2_147_483_648 }).eq('id', ada.id);
  expect(error?.message).toBe('invalid input: birth year is too large');
});

test('no column that holds texts, lists, JSON, numbers or positions was forgotten', async () => {
  expect(
    await backend.sql(`
      select t.relname || '.' || a.attname as open
      from pg_class t join pg_attribute a on a.attrelid = t.oid and a.attnum > 0 and not a.attisdropped
      where t.relnamespace = 'public'::regnamespace and t.relkind = 'r'
        and (a.atttypid::regtype::text ~ '^(text|character varying|jsonb?|bytea|integer|numeric|double precision)$' or a.atttypid::regtype::text like '%[]')
        and t.relname || '.' || a.attname <> 'event_polls.votes'
        and not exists (select from pg_constraint c where c.conrelid = t.oid and c.conname = 'limits' and a.attnum = any (c.conkey))`),
  ).toEqual([]);
});

test('the forms ask for nothing that is not stored', async () => {
  for (const [place, most] of Object.entries(MOST)) {
    const [{ why }] = await backend.sql(`select why from app.limit_of($1, $2, 'text')`, place.split('.'));
    expect([place, Number(/\d+/.exec(why)) >= most]).toEqual([place, true]);
  }
});

test('a person posts at most 50 events a day, in one go or one by one; sending one again is no new one', async () => {
  const poster = await backend.person('poster');
  const post = (count: number) =>
    poster.client
      .from('events')
      .insert(many(count, { title: 'Stop', series_id: event }))
      .select('id');
  const [first] = (await post(48)).data!;
  expect((await post(3)).error?.message).toMatch(/^permission denied: .*50/);
  const answers = await Promise.all([1, 2, 3, 4].map(() => post(1)));
  expect(answers.filter(({ error }) => !error)).toHaveLength(2);
  expect((await poster.client.from('events').upsert({ id: first.id, title: 'Moved' })).error).toBeNull();
  await backend.sql(`update events set created_at = created_at - interval '1 day' where id = $1`, [first.id]);
  expect((await post(1)).error).toBeNull();
});
