/*
 * Checks against a running backend how personal data is exported, hidden, erased and expired.
 * Tests write rows through SQL or through the clients of signed-in persons, set timestamps into
 * the past, start the scheduled jobs and then read what is left. One backend and one admin serve
 * the whole file, so tests create persons under their own names and compare only rows and files
 * they can tell apart. Ages lie just before and just after each limit, so a shifted limit shows up
 * as a wrong count or value.
 */
import { type Person, startBackend, type TestBackend } from '../../server/testing';

/**
 * The backend gets this value at start, and the clean-up call sends it as `x-jobs-secret`, so both
 * must take it from here.
 */
const JOBS_SECRET = 'shown by the scheduler';
const PIXEL =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg==';
let backend: TestBackend;
let admin: Person;
/**
 * Negative numbers give future dates: `daysAgo(-3)` is three days ahead, which the test of past
 * events relies on.
 */
const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000);

beforeAll(async () => {
  // The first export test looks up `thandi.m` without creating that user, so this start has to
  // provide it.
  backend = await startBackend('world', { JOBS_SECRET });
  admin = await backend.person('data_admin');
  await backend.sql(`update profiles set role = 'admin' where id = $1`, [admin.id]);
}, 60_000);
// `backend` is still undefined if the start failed; without `?.` a second error would appear
// beside the real one.
afterAll(() => backend?.stop());

const runDailyJobs = async () => {
  // Clears the recorded `figures` run, so that a run from an earlier test can't hold back this
  // one. Tests that call `backend.runJobs()` directly leave the record in place.
  await backend.sql(`delete from app.job_runs where name = 'figures'`);
  await backend.runJobs();
};

describe('export_person', () => {
  // Uses the service client because members and admins are refused, as the second test shows.
  // `throwOnError` turns a refusal into a failure here instead of a null export further down.
  const exportOf = async (id: string) =>
    (await (await backend.service()).rpc('export_person', { p_id: id }).throwOnError()).data;

  test('contains every table that references the user, also new ones', async () => {
    // The table appears only now and its column has an unusual name, so the export can find it
    // only through its reference to `profiles`, not through a fixed list of tables or columns.
    await backend.sql('create table later_feature (fan_id uuid references profiles, words text)');
    const [{ id }] = await backend.sql(`select id from profiles where username = 'thandi.m'`);
    await backend.insert('later_feature', { fan_id: id, words: 'Mine' });
    const data = await exportOf(id);
    expect(data.later_feature).toEqual([{ fan_id: id, words: 'Mine' }]);
    expect(data).toMatchObject({
      account: { email: 'thandi@zuzez.example' },
      profiles: [{ username: 'thandi.m' }],
    });

    // The cast through `regclass` gives names that can go straight into a query, quoted where
    // necessary and with the schema if it isn't on the search path. Tables of `app` therefore
    // match export keys such as `app.lookup_log`.
    const tables = await backend.sql(`
      select c.oid::regclass::text as name from pg_class c
      where c.relkind = 'r' and c.relnamespace in ('public'::regnamespace, 'app'::regnamespace)`);
    const mentions: string[] = [];
    for (const { name } of tables) {
      // Searches the whole row as text, which also finds the id inside JSON, arrays or columns
      // without a foreign key. The table name is spliced in because a query parameter can't stand
      // for an identifier.
      const [row] = await backend.sql(
        `select exists (select from ${name} t where t::text like $1) as found`,
        [`%${id}%`],
      );
      // An empty array is truthy, so this collects only tables that have no entry in the export at
      // all.
      if (row.found && !data[name]) mentions.push(name);
    }
    // Must come after the loop: `tables` still lists this table, and selecting from it would fail.
    await backend.sql('drop table later_feature');
    // Excludes counters and broadcasts, which are deleted within a day.
    expect(mentions.filter((name) => !/^app.(quotas|broadcast_(queue|log))$/.test(name))).toEqual([]);
    // The check above says nothing about tables without a row of this user. The lower bound
    // notices an export that shrinks as a whole.
    expect(Object.keys(data).length).toBeGreaterThan(40);
  });

  test("contains no other user's name and is closed to members and admins", async () => {
    const [me, otherUser] = [await backend.person('asks_for_data'), await backend.person('somebody_else')];
    // The rows from here on tie the two users together in different ways: as sender, blocker,
    // reported target and array element. Each could carry the other user's id into the export.
    await backend.insert('messages', { sender_id: otherUser.id, recipient_id: me.id, body: 'Hi' });
    await backend.insert('user_blocks', { blocker_id: otherUser.id, blocked_id: me.id });
    await backend.insert('reports', {
      reporter_id: me.id,
      target_type: 'user',
      target_id: otherUser.id,
      reason: 'Spam',
    });
    await backend.sql(`insert into app.lookup_log values ($1, 'profiles', now(), array[$2])`, [
      me.id,
      otherUser.id,
    ]);
    const data = await exportOf(me.id);
    expect(data.reports).toMatchObject([{ reason: 'Spam' }]);
    expect(data['app.lookup_log']).toMatchObject([{ kind: 'profiles' }]);
    expect(data.messages).toMatchObject([{ body: 'Hi', recipient_id: me.id }]);
    expect(data).not.toHaveProperty('user_blocks');
    // `toMatchObject` ignores additional properties, so the sender of the message would go
    // unnoticed above. Searching the serialized export covers every depth.
    expect(JSON.stringify(data)).not.toContain(otherUser.id);
    // Even the person concerned is refused for her own id. 42501 is Postgres's code for
    // insufficient privilege.
    for (const client of [me.client, admin.client, backend.guest()])
      expect((await client.rpc('export_person', { p_id: me.id })).error?.code).toBe('42501');
  });
});

test('deletes private texts after 30 days unless reported, and logs after a year', async () => {
  const author = await backend.person('deleted_much');
  // Five columns that are to be emptied, hence the 5 for an event that keeps them all.
  const about = {
    description: 'Ring twice',
    address: '1 Long Street',
    contact_phone: '0821234567',
    lat: -33.9,
    lon: 18.4,
  };
  const event = (days: number) =>
    backend.insert('events', { author_id: author.id, title: 'Braai', ...about, deleted_at: daysAgo(days) });
  const reel = async (days: number) => {
    const id = await backend.insert('reels', { user_id: author.id, media_url: 'clip', caption: 'Call me' });
    await backend.sql('update reels set is_deleted = true where id = $1', [id]);
    // The date is set in a statement of its own after the flag, so it stands even if setting the
    // flag fills in a date.
    await backend.sql('update reels set deleted_at = $2 where id = $1', [id, daysAgo(days)]);
    return id;
  };
  // In both lists the first is within the 30 days, the second is past them, and the third is
  // equally old but gets a report below.
  const events = [await event(29), await event(31), await event(31)];
  const reels = [await reel(29), await reel(31), await reel(31)];
  const report = { reporter_id: admin.id, reason: 'Safety concern' };
  await backend.insert('reports', { ...report, target_type: 'event', target_id: events[2] });
  await backend.insert('reel_reports', { ...report, reel_id: reels[2] });
  // Lies on both sides of 365 days, so one of the two rows must remain in each log.
  for (const days of [360, 370]) {
    await backend.insert('analytics_events', { event: 'aged', created_at: daysAgo(days) });
    await backend.insert('client_errors', { label: 'aged', created_at: daysAgo(days) });
    await backend.insert('security_logs', { event: 'aged', created_at: daysAgo(days) });
  }
  await runDailyJobs();
  // Counts the columns that still have a value, in the order of `ids`. The rows themselves must
  // survive the jobs: for a missing one `row` would be undefined and the test would fail.
  const filled = (table: string, ids: string[], columns: string) =>
    Promise.all(
      ids.map(async (id) => {
        const [row] = await backend.sql(
          `select num_nonnulls(${columns}) as total from ${table} where id = $1`,
          [id],
        );
        return row.total;
      }),
    );
  expect(await filled('events', events, 'description, address, contact_phone, lat, lon')).toEqual([5, 0, 5]);
  expect(await filled('reels', reels, 'caption')).toEqual([1, 0, 1]);
  const [logs] = await backend.sql(`
    select (select count(*)::int from analytics_events where event = 'aged') as usage,
      (select count(*)::int from client_errors where label = 'aged') as errors,
      (select count(*)::int from security_logs where event = 'aged') as security`);
  expect(logs).toEqual({ usage: 1, errors: 1, security: 1 });
});

test('keeps removed content for 90 days for admins, even without its author', async () => {
  const [author, witness] = [await backend.person('posts_evidence'), await backend.person('reports_it')];
  const service = await backend.service();
  const name = `${author.folder}/clip.png`;
  const picture = Buffer.from(PIXEL, 'base64');
  const upload = await author.client.storage
    .from('reels')
    .upload(name, picture, { contentType: 'image/png' });
  expect(upload.error).toBeNull();
  const media_url = author.client.storage.from('reels').getPublicUrl(name).data.publicUrl;
  const reel_id = await backend.insert('reels', { user_id: author.id, media_url, caption: 'Evidence' });
  await backend.insert('reel_reports', { reel_id, reporter_id: witness.id, reason: 'Safety concern' });
  await admin.client
    .rpc('moderate_content', { p_type: 'reel', p_id: reel_id, p_action: 'remove' })
    .throwOnError();

  // Does the file work that the SQL jobs are not relied on for here: the test expects moved or
  // deleted files only after this call.
  const clean = () =>
    fetch(`${backend.url}/functions/v1/clear-stories`, {
      method: 'POST',
      headers: { 'x-jobs-secret': JOBS_SECRET },
    });
  // Matches the end of the path in every bucket, so an original left behind would be listed beside
  // its held copy.
  const files = async () =>
    (
      await backend.sql(`select bucket_id || '/' || name as name from storage.objects where name like $1`, [
        `%${name}`,
      ])
    ).map((file) => file.name);
  // The held copy keeps its former bucket and path below `reported/`, so files of different
  // buckets can't collide.
  const heldPath = `held/reported/reels/${name}`;
  expect((await clean()).status).toBe(200);
  expect(await files()).toEqual([heldPath]);

  expect((await service.rpc('erase_account', { p_user_id: author.id }).throwOnError()).data).toBe(true);
  // The author is gone by now, but the held file must not count as ownerless, or it could be
  // cleared before its 90 days are over.
  expect((await service.rpc('ownerless_files', { p_limit: 99 }).throwOnError()).data).toEqual([]);
  await clean();
  await runDailyJobs();
  expect(await files()).toEqual([heldPath]);
  // The author's name must still be readable although the account was erased. The array has to
  // match in length too, so there is exactly one entry.
  const evidence = { kind: 'reel', author_name: 'posts_evidence', words: 'Evidence', files: [heldPath] };
  expect((await service.rpc('removed_content').throwOnError()).data).toMatchObject([evidence]);
  // An admin's own client is refused as well; the successful call above goes through the service
  // client.
  for (const { client } of [admin, witness])
    expect((await client.rpc('removed_content')).error?.code).toBe('42501');
  expect((await witness.client.storage.from('held').download(`reported/reels/${name}`)).error).toBeTruthy();

  // One day past the limit. The jobs run before the clean-up call, and the file is expected to be
  // gone only after both.
  await backend.sql(`update app.removed_content set removed_at = now() - interval '91 days'`);
  await backend.runJobs();
  await clean();
  expect(await files()).toEqual([]);
});

test('hides contact details of past events until they get a new date', async () => {
  const [host, guest] = [await backend.person('hosted_once'), await backend.person('asks_later')];
  const contact = { contact_phone: '0825550123', contact_email: 'host@example.com' };
  const hidden = { contact_phone: null, contact_email: null };
  // Cuts the UTC date out of the timestamp. Three days of distance keep an event clearly past or
  // coming, whatever the time of day.
  const day = (days: number) => daysAgo(-days).toISOString().slice(0, 10);
  const post = (event_date: string, more = {}) =>
    backend.insert('events', { author_id: host.id, title: 'Braai', event_date, ...contact, ...more });
  const past = await post(day(-3));
  const coming = await post(day(3));
  // Past and recurring: its own contacts get hidden, while the following event, read below through
  // `next_event_id`, must show them.
  const weekly = await post(day(-3), { is_recurring: true, recurrence_type: 'weekly' });
  await backend.runJobs();
  // Needs only a `client`, so that a signed-out visitor can be passed in the same way as a person.
  const read = async (id: string, { client }: Pick<Person, 'client'> = guest) =>
    (await client.from('events').select('contact_phone, contact_email').eq('id', id).single().throwOnError())
      .data;
  for (const reader of [guest, { client: backend.guest() }])
    expect(await Promise.all([past, coming, weekly].map((id) => read(id, reader)))).toEqual([
      hidden,
      contact,
      hidden,
    ]);
  expect((await guest.client.schema('app').from('past_event_contacts').select('*')).error).not.toBeNull();
  const [next] = await backend.sql('select next_event_id as id from events where id = $1', [weekly]);
  expect(await read(next.id)).toEqual(contact);

  const move = (p_payload: object) =>
    host.client.rpc('update_event', { p_event_id: past, p_payload }).throwOnError();
  // An edit without a new date must not bring the contacts back.
  await move({ title: 'Braai and songs' });
  expect(await read(past)).toEqual(hidden);
  // The payload has a phone number but no email address. The new date restores the hidden address,
  // and the new number wins over the hidden one.
  await move({ event_date: day(5), contact_phone: '0825559999' });
  expect(await read(past)).toEqual({ ...contact, contact_phone: '0825559999' });
});

describe('positions', () => {
  const POSITION = { lat: -26.204103, lon: 28.047305 };
  const readPositions = async ({ id }: Person) =>
    (
      await backend.sql(
        'select lat, lon, home_lat, home_lon from profiles left join user_deep_profile on user_id = id where id = $1',
        [id],
      )
    )[0];

  test('are stored to about a kilometre, and deleted after 30 days without use', async () => {
    const [active, away] = await backend.people('still_here', 'long_away');
    // Writes through the members' own clients, so the rounding is checked where members store
    // positions: 28.047305 becomes 28.05, and a hundredth of a degree of latitude is about 1.1 km.
    for (const { client, id } of [active, away]) {
      await client.from('profiles').update(POSITION).eq('id', id).throwOnError();
      await client
        .from('user_deep_profile')
        .insert({ user_id: id, home_lat: POSITION.lat, home_lon: POSITION.lon })
        .throwOnError();
    }
    const rounded = { lat: -26.2, lon: 28.05, home_lat: -26.2, home_lon: 28.05 };
    expect(await readPositions(away)).toEqual(rounded);
    // Both profiles now look equally unused, so only the heartbeats of 29 and 31 days can make the
    // difference.
    await backend.sql('update profiles set updated_at = $2, last_active_at = $2 where id = any ($1)', [
      [active.id, away.id],
      daysAgo(31),
    ]);
    await backend.sql(
      `insert into app.heartbeats values ($1, $3), ($2, $4)
       on conflict (user_id) do update set seen_at = excluded.seen_at`,
      [active.id, away.id, daysAgo(29), daysAgo(31)],
    );
    await runDailyJobs();
    expect(await readPositions(active)).toEqual(rounded);
    expect(await readPositions(away)).toEqual({ lat: null, lon: null, home_lat: null, home_lon: null });
  });

  test('of journeys are stored once the path map is launched, never in Incognito mode', async () => {
    const traveller = await backend.person('path_walker');
    let visits = 0;
    // Each visit gets its own place, a hundredth of a degree further north, and a time one minute
    // after the last. Starting an hour back keeps all check-ins in the past and in order.
    const countPathsAfterVisit = async () => {
      visits++;
      const event_id = await backend.insert('events', {
        author_id: admin.id,
        title: 'Stop',
        event_date: new Date().toISOString().slice(0, 10),
        lat: -26 + visits / 100,
        lon: 28,
      });
      const checked_in_at = new Date(Date.now() - 3_600_000 + visits * 60_000);
      await backend.insert('live_checkins', { event_id, user_id: traveller.id, checked_in_at });
      // A select without columns still returns one empty row per match, which is enough for
      // counting.
      return (await backend.sql('select from user_paths where user_id = $1', [traveller.id])).length;
    };
    const setMode = (mode: string) =>
      backend.sql('update profiles set identity_mode = $2 where id = $1', [traveller.id, mode]);
    await backend.sql('update app.settings set has_path_map = false');
    expect([await countPathsAfterVisit(), await countPathsAfterVisit()]).toEqual([0, 0]);
    await backend.sql('update app.settings set has_path_map = true');
    // The third visit already completes a path, so a visit made before the launch can serve as its
    // start.
    expect(await countPathsAfterVisit()).toBe(1);
    await setMode('celebrity');
    expect(await countPathsAfterVisit()).toBe(1);
    await setMode('public');
    // This one would begin at the place of the hidden visit.
    expect(await countPathsAfterVisit()).toBe(1);
    // The first pair of visits since the hidden one in which both ends are public.
    expect(await countPathsAfterVisit()).toBe(2);
  });
});
