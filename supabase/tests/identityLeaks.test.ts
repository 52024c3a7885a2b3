import { type Person, startBackend, type TestBackend } from '../../server/testing';
import { createDatabaseReader, createLeakFinder } from './leakFinder';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startBackend('world');
}, 60_000);
afterAll(() => backend?.stop());

/** Tables that show the author of each row publicly. */
const PUBLICLY_SIGNED = ['event_guests', 'event_series'];

/**
 * Copies a row of the demo data into every other table that references users, for this user and event.
 * Returns the number of tables.
 */
const leaveTraces = async ({ id }: Person, event_id: string) => {
  const tables = await backend.sql(
    `select t.name, jsonb_object_agg(a.attname, case c.confrelid when 'events'::regclass then $2 else $1 end)
       || case when t.has_id then jsonb_build_object('id', gen_random_uuid()) else '{}' end
       || jsonb_build_object('created_at', now(), 'expires_at', now() + interval '1 hour', 'withheld', false) as own
     from (
       select relname as name, oid, exists (
         select from pg_attribute where attrelid = k.oid and attname = 'id' and atttypid = 'uuid'::regtype) as has_id
       from pg_class k where relnamespace = 'public'::regnamespace and relkind = 'r') t
     join pg_constraint c on c.conrelid = t.oid and c.contype = 'f' and cardinality(c.conkey) = 1
       and c.confrelid in ('profiles'::regclass, 'auth.users'::regclass, 'events'::regclass)
     join pg_attribute a on a.attrelid = t.oid and a.attnum = c.conkey[1]
     where t.name <> 'profiles' and t.name <> all ($3)
       and t.oid not in (select tgrelid from pg_trigger where tgfoid = 'app.mark_public_author'::regproc)
     group by t.name, t.has_id having bool_or(c.confrelid <> 'events'::regclass) order by t.name`,
    [id, event_id, PUBLICLY_SIGNED],
  );
  const insertedRows = await Promise.all(
    tables.map(({ name, own: overrides }) =>
      backend
        .sql(
          `insert into ${name} select copy.* from (select * from ${name} limit 1) one,
             jsonb_populate_record(null::${name}, to_jsonb(one) || $1) copy returning 1`,
          [overrides],
        )
        // Some tables have no demo data, or refuse a row that references the same user twice.
        .catch(() => []),
    ),
  );
  return insertedRows.filter((rows) => rows.length).length;
};

/** Creates a running event and the arguments for every function that takes an event or a user. */
const nightOf = async (host: Person, user_id: string) => {
  const today = new Date(Date.now() + 2 * 3_600_000).toISOString().slice(0, 10);
  const location = { lat: -26.2, lon: 28, city: 'Johannesburg', venue_name: 'Hall' };
  const night = { author_id: host.id, title: 'Traces', event_date: today, event_time: '00:00', ...location };
  const event_id = await backend.insert('events', night);
  const about = {
    ...{ p_event_id: event_id, p_event_ids: [event_id], p_user: user_id, p_user_id: user_id },
    ...{ p_from: new Date(Date.now() - 3_600_000), p_to: new Date(Date.now() + 3_600_000) },
    ...{ u_lat: -26.2, u_lon: 28, radius_km: 50, p_lat: -26.2, p_lon: 28, p_crew: true },
  };
  return { event_id, about };
};

test('hidden, deleted, suspended, blocking and minor users leave no readable trace', async () => {
  const [host, reader] = await backend.people('traces_host', 'traces_reader');
  const { event_id, about } = await nightOf(host, reader.id);
  const mode = (identity_mode: string) => (who: Person) =>
    who.client.from('profiles').update({ identity_mode }).eq('id', who.id).throwOnError();
  const hidingMethods: Record<string, (who: Person) => PromiseLike<unknown>> = {
    ghost: mode('ghost'),
    celebrity: mode('celebrity'),
    panic: (who) => who.client.rpc('panic_disappear').throwOnError(),
    leaver: (who) => who.client.rpc('request_deletion', { p_user_id: who.id }).throwOnError(),
    removed: (who) => backend.sql('select app.remove_person($1)', [who.id]),
    blocker: (who) =>
      who.client.from('user_blocks').insert({ blocker_id: who.id, blocked_id: reader.id }).throwOnError(),
    child: async (who) => {
      for (const row of [{ birth_date: `${new Date().getFullYear() - 15}-01-01` }, { share_events: true }])
        await who.client.from('profiles').update(row).eq('id', who.id).throwOnError();
    },
  };
  const people = await Promise.all(Object.keys(hidingMethods).map((way) => backend.person(`traces_${way}`)));
  for (const who of people) expect(await leaveTraces(who, event_id)).toBeGreaterThan(50);
  const words = people.flatMap(({ id, username }) => [id, username]);
  const findLeaks = await createLeakFinder(backend, words, about);
  expect(await findLeaks(reader.client)).toEqual(
    expect.arrayContaining(['profiles', 'stories', 'event_echoes', 'event_reactors']),
  );
  for (const [at, vanish] of Object.values(hidingMethods).entries()) await vanish(people[at]);
  // `profile_signals` announces for one minute that a user has disappeared.
  await backend.sql('delete from profile_signals where user_id = any ($1)', [people.map(({ id }) => id)]);
  expect(await findLeaks(reader.client)).toEqual([]);
});

test("strangers see a minor's name only on the profile", async () => {
  const [host, stranger, child] = await backend.people('child_host', 'child_stranger', 'child_itself');
  const { event_id, about } = await nightOf(host, child.id);
  expect(await leaveTraces(child, event_id)).toBeGreaterThan(50);
  const own_event = await backend.insert('events', { author_id: child.id, title: 'My party' });
  const crew_id = await backend.insert('crews', { name: 'Summer', owner_id: host.id });
  const club_id = await backend.insert('clubs', { name: 'Rovers', owner_id: host.id });
  await backend.insert('follows', { follower_id: stranger.id, following_id: child.id });
  await backend.insert('event_rsvps', { event_id: own_event, user_id: stranger.id, status: 'going' });
  for (const { id: user_id } of [stranger, child]) {
    await backend.insert('crew_members', { crew_id, user_id });
    await backend.insert('club_memberships', { club_id, user_id });
  }
  const bornYearsAgo = (years: number) =>
    backend.sql('update profiles set birth_date = app.today() - make_interval(years => $2) where id = $1', [
      child.id,
      years,
    ]);
  // The id remains next to the user's content, but doesn't give access to the profile.
  const findLeaks = await createLeakFinder(backend, [child.username], { ...about, p_user_ids: [child.id] });
  await bornYearsAgo(20);
  expect(await findLeaks(stranger.client)).toEqual(
    expect.arrayContaining(['profiles', 'crew_activity', 'birthdays_on', 'event_echoes']),
  );
  await bornYearsAgo(15);
  await child.client.from('profiles').update({ share_events: true }).eq('id', child.id).throwOnError();
  expect(await findLeaks(stranger.client)).toEqual(['shown_profile']);
});

/**
 * Copies demo data that connects two users: each row references the first user in another column, and the
 * second in all others.
 */
const insertSharedRows = async (user: Person, otherUser: Person, shared: Record<string, string>) => {
  const parts = await backend.sql(
    `with part as (
       select k.conrelid::regclass as place, a.attname as name from pg_constraint k
       join pg_attribute a on a.attrelid = k.conrelid and a.attnum = k.conkey[1]
       where k.contype = 'f' and cardinality(k.conkey) = 1 and k.connamespace = 'public'::regnamespace
         and k.confrelid in ('profiles'::regclass, 'auth.users'::regclass)
         and k.conrelid <> all ('{profiles,events,follows,user_blocks,event_roles}'::regclass[]))
     select own.place::text as name, (
       select jsonb_object_agg(p.name, case p.name when own.name then $1 else $2 end) from part p where p.place = own.place) as people
     from part own`,
    [user.id, otherUser.id],
  );
  const insertedRows = await Promise.all(
    parts.map(({ name, people }) =>
      backend
        .sql(
          `insert into ${name} select copy.* from (select * from ${name} limit 1) one, jsonb_populate_record(null::${name},
             to_jsonb(one) || $1 || jsonb_build_object('id', gen_random_uuid(), 'created_at', now(), 'withheld', false)) copy returning 1`,
          [{ ...shared, ...people }],
        )
        .catch(() => []),
    ),
  );
  return insertedRows.filter((rows) => rows.length).length;
};

/**
 * Replaces every text that the user can change, in all rows that reference one of the ids, by a unique
 * marker. Returns the column of each marker.
 */
const writeMarkers = async ({ token }: Person, ids: string[]): Promise<Record<string, string>> => {
  await backend.sql(`
    create or replace function app.rewrite(p_claims text, p_ids text) returns jsonb language plpgsql as $$
    declare
      place record;
      own uuid;
      name text;
      word text;
      words jsonb := '{}';
      rows uuid[];
    begin
      perform set_config('request.jwt.claims', p_claims, true);
      for place in
        select c.table_name as name, array_agg(c.column_name) as texts from information_schema.columns c
        join information_schema.columns i using (table_schema, table_name)
        where c.table_schema = 'public' and c.data_type = 'text' and (i.column_name, i.data_type) = ('id', 'uuid')
          and has_column_privilege('authenticated', 'public.' || c.table_name, c.column_name, 'update')
        group by 1
      loop
        execute format('select array(select t.id from public.%I t where t::text ~ $1)', place.name) into rows using p_ids;
        perform set_config('role', 'authenticated', true);
        for own, name in select * from unnest(rows) one, unnest(place.texts) loop
          word := 'w' || left(md5(gen_random_uuid()::text), 13);
          begin
            execute format('update public.%I set %I = $1 where id = $2', place.name, name) using word, own;
            words := words || jsonb_build_object(word, concat_ws('.', place.name, name));
          exception when others then null; -- the column rejects this text, or the user may not change it
          end;
        end loop;
        perform set_config('role', 'none', true);
      end loop;
      return words;
    end $$`);
  const claims = Buffer.from(token.split('.')[1], 'base64url').toString();
  return (await backend.sql('select app.rewrite($1, $2) as words', [claims, ids.join('|')]))[0].words;
};

test("later edits don't reach a minor or a blocker through old rows", async () => {
  const [author, child, blocker, stranger] = await backend.people(
    'author',
    'former_fan',
    'blocker',
    'anybody',
  );
  const { event_id, about } = await nightOf(author, author.id);
  const crew_id = await backend.insert('crews', { name: 'Summer', owner_id: author.id });
  const club_id = await backend.insert('clubs', { name: 'Words FC', owner_id: author.id });
  const readers = [child, blocker];
  for (const reader of readers) {
    await backend.insert('follows', { follower_id: reader.id, following_id: author.id });
    await backend.insert('event_rsvps', { event_id, user_id: reader.id, status: 'going' });
    await backend.insert('crew_members', { crew_id, user_id: reader.id });
    await backend.insert('club_memberships', { club_id, user_id: reader.id });
    for (const [one, otherUser] of [
      [author, reader],
      [reader, author],
    ])
      expect(await insertSharedRows(one, otherUser, { event_id, crew_id, club_id })).toBeGreaterThan(30);
  }
  await backend.sql(`update profiles set birth_date = app.today() - interval '15 years' where id = $1`, [
    child.id,
  ]);
  const ids = [author, ...readers].map(({ id }) => id).concat(event_id, crew_id, club_id);
  const read = await createDatabaseReader(backend, about);
  /** Returns the markers that a user can read, and where: "crews.icon in my_crews". */
  const words = async (who: Person, markers: Record<string, string>) =>
    (await read(who.client)).flatMap(({ name, text }) =>
      Object.keys(markers)
        .filter((word) => text.includes(word))
        .map((word) => ({ word, place: `${markers[word]} in ${name}` })),
    );
  const before = await writeMarkers(author, ids);
  expect((await words(child, before)).map(({ place }) => place)).toContain('messages.reaction in messages');
  await child.client.from('follows').delete().eq('follower_id', child.id).throwOnError();
  const block = { blocker_id: blocker.id, blocked_id: author.id };
  await blocker.client.from('user_blocks').insert(block).throwOnError();
  const markers = await writeMarkers(author, ids);
  const [open, ...visibleMarkers] = await Promise.all(
    [stranger, ...readers].map((who) => words(who, markers)),
  );
  const [toChild, toBlocker] = visibleMarkers.map((one) =>
    one
      .filter(({ word }) => !open.some((publicMarker) => publicMarker.word === word))
      .map(({ place }) => place),
  );
  // A marker in this list is visible to a reader who must not see it. Make its column read-only for the
  // author, or hide it from this reader.
  expect({ toChild, toBlocker }).toEqual({ toChild: [], toBlocker: [] });
});
