/*
 * Checks which texts and pictures moderators see in a report, how long a "restore" decision lasts,
 * and how many reports hide an event or reel. The host's content is reported by accounts made old
 * enough to count; the admin then decides, and the tests read is_approved, auto_hidden or the
 * queue. A decision holds for the content as it was judged, so new contact details or a replaced
 * file end it, while ordinary changes don't. The tests share one backend and a daily quota of
 * hidden events for everybody, which two of them clear before they start.
 */
import { type Person, startBackend, type TestBackend } from '../../server/testing';
import { addEvent } from './helpers';

let backend: TestBackend;
let admin: Person;
let host: Person;

/** Creates accounts that are old enough for their reports to count. */
const addReporters = async (name: string, count = 5) => {
  // The accounts stay in the shared backend, so each call needs a prefix of its own; with the same
  // one the usernames would repeat.
  const reporters = await Promise.all(
    Array.from({ length: count }, (_, index) => backend.person(`${name}_${index}`)),
  );
  await backend.sql(`update profiles set created_at = now() - interval '4 days' where id = any ($1)`, [
    reporters.map(({ id }) => id),
  ]);
  return reporters;
};
/**
 * A person can report the same event twice without an error, as the second row is ignored as a
 * duplicate. Tests rely on this to let the same people report again after a decision. The
 * reporter's id isn't sent, although it is part of the conflict key.
 */
const report = ({ client }: Person, target_id: string) =>
  client
    .from('reports')
    .upsert(
      { target_id, target_type: 'event', reason: 'Spam or fake event' },
      { onConflict: 'reporter_id,target_id,target_type', ignoreDuplicates: true },
    )
    .throwOnError();
/**
 * A plain insert, so it works once per person and reel. Tests in which the same people report a
 * reel again use their own upsert.
 */
const reportReel = ({ client }: Person, reel_id: string) =>
  client.from('reel_reports').insert({ reel_id, reason: 'spam' }).throwOnError();
const decide = (p_type: string, p_id: string, p_action: 'remove' | 'restore') =>
  admin.client.rpc('moderate_content', { p_type, p_id, p_action }).throwOnError();
const reportedText = async (p_id: string): Promise<string> =>
  (await admin.client.rpc('reported_content', { p_type: 'event', p_id }).throwOnError()).data[0].words;
/**
 * The table name goes into the SQL as it is, since a name can't be a bound parameter. The type
 * limits it to two known tables.
 */
const isHidden = async (table: 'events' | 'reels', id: string) =>
  (await backend.sql(`select auto_hidden from ${table} where id = $1`, [id]))[0].auto_hidden;
const isApproved = async (kind: string, id: string) =>
  (await backend.sql('select app.is_approved($1, $2) as approved', [kind, id]))[0].approved;
/**
 * Calls that differ in the last byte give different files at the same path, and upsert lets the
 * second replace the first. The address stored in a row stays the same while the picture changes.
 * The result has to be checked for an error, as nothing is thrown here.
 */
const store = (bucket: string, path: string, last: number) =>
  host.client.storage
    .from(bucket)
    .upload(path, new Blob([Uint8Array.from([0xff, 0xd8, 0xff, last])], { type: 'image/jpeg' }), {
      upsert: true,
    });

beforeAll(async () => {
  backend = await startBackend();
  [admin, host] = await backend.people('admin', 'host');
  await backend.sql(`update profiles set role = 'admin' where id = $1`, [admin.id]);
  // Set directly in the table, because a new account would otherwise have the age of this test
  // run.
  await backend.sql(`update profiles set created_at = now() - interval '1 year' where id = $1`, [host.id]);
}, 120_000);
afterAll(() => backend?.stop());

// Fills the text columns that a host can write with a unique word each and then looks for these
// words in the report. The columns come from the catalog, so a new one is tested without being
// listed here.
test('moderators can read every text that a host can write', async () => {
  const event_id = await addEvent(backend, host);
  const team_id = await backend.insert('sport_teams', { event_id, name: 'Home' });
  const match_id = await backend.insert('sport_matches', { event_id, home_team_id: team_id });
  // Values for required columns that can't hold just any text, such as ids and scores. Other
  // required columns get 'x', or a file of the host if they hold a picture.
  const required: Record<string, unknown> = { event_id, match_id, team_id, score: 1, value: 1 };

  // Finds events and the tables whose write policies call one of the two permission functions.
  // "and" binds more tightly than "or", so the exclusions at the end apply to the tables found by
  // policy and not to events.
  const columns = await backend.sql(`
    select c.relname as table, a.attname as column, format_type(a.atttypid, null) as type,
      a.attnotnull and not a.atthasdef as required, p.column_name is not null as is_picture
    from pg_class c join pg_attribute a on a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped
    left join app.picture_columns p on p.table_name = c.relname and p.column_name = a.attname
    where c.relname = 'events' or c.relname in (
      select tablename from pg_policies
      where schemaname = 'public' and cmd in ('ALL', 'INSERT', 'UPDATE')
        and concat(qual, with_check) ~ 'can_manage_event|can_manage_matches')
      and c.relname not in ('pulse_requests', 'event_polls') -- their rows are reported separately
      and c.relname <> 'sport_league_table' -- copies the names of teams
    order by 1, a.attnum`);

  const markers: { place: string; word: string }[] = [];
  for (const { table, column, type, is_picture } of columns) {
    if (is_picture || !['text', 'jsonb', 'text[]'].includes(type)) continue;
    const row: Record<string, unknown> = {};
    // The inner column is a whole row of the result and hides the outer name, which is a string.
    // The marker is written over the column under test afterwards.
    for (const column of columns.filter((column) => column.table === table && column.required))
      row[column.column] = required[column.column] ?? (column.is_picture ? host.file('logo.jpg') : 'x');
    // The closing x keeps the words apart: "word1" would also be found inside "word10", but
    // "word1x" is not found in "word10x".
    const marker = `word${markers.length}x`;
    // Some columns accept only text that starts with a time. The second form is tried if the plain
    // marker wasn't stored.
    for (const text of [marker, `20:00 ${marker}`]) {
      const value = type === 'text' ? text : type === 'jsonb' ? [{ name: text }] : [text];
      const rows = host.client.from(table);
      const update = () =>
        rows.update({ [column]: value }).eq(table === 'events' ? 'id' : 'event_id', event_id);
      // The event already exists, so its own columns are updated. For the other tables a row is
      // added.
      const added = table === 'events' ? await update() : await rows.insert({ ...row, [column]: value });
      // 23505 is PostgreSQL's code for a unique violation. The event already has its row in this
      // table, from an earlier column for instance, so that one is updated.
      if (added.error?.code === '23505') await update();
      // Looks for the marker in the stored rows instead of trusting a missing error, since a write
      // can succeed without keeping the text. The secret act is also looked up in the separate
      // table for secrets.
      const [{ stored }] = await backend.sql(
        `select exists (select from ${table} r where strpos(to_jsonb(r)::text, $1) > 0)
           or exists (select from app.event_secrets s where strpos(s.secret_act, $1) > 0) as stored`,
        [marker],
      );
      if (stored) {
        markers.push({ place: `${table}.${column}`, word: marker });
        break;
      }
    }
  }
  // Each table accepted at least one text, so no table was skipped because of a refused row.
  expect(new Set(markers.map(({ place }) => place.split('.')[0]))).toEqual(
    new Set(columns.map(({ table }) => table)),
  );
  const fieldNames = markers.map(({ place }) => place);
  // Guards the search itself: if the catalog query or the writes stopped reaching these well-known
  // columns, the check of the report would pass with less to look at.
  expect(fieldNames).toEqual(
    expect.arrayContaining(['events.city', 'events.event_time', 'events.secret_act', 'event_lineup.name']),
  );

  const [reader] = await addReporters('reader', 1);
  await report(reader, event_id);
  const text = await reportedText(event_id);
  // Lists the places whose word is missing from the report, so a failure names the columns.
  expect(markers.filter(({ word: marker }) => !text.includes(marker)).map(({ place }) => place)).toEqual([]);
  await decide('event', event_id, 'remove');
  expect((await reader.client.from('events').select('id').eq('id', event_id)).data).toEqual([]);
});

test("moderators can read a reported event's league and a reported user's store", async () => {
  const competition_id = await backend.insert('competitions', {
    organizer_id: host.id,
    name: 'Pay R50 League',
  });
  // The league's name is in another table and the event has only its id, so the report must follow
  // that link to show it.
  const event_id = await addEvent(backend, host, { competition_id });
  const trader = await backend.person('trader');
  const business_id = await backend.insert('business_profiles', {
    user_id: trader.id,
    business_name: 'Stall',
  });
  // The text sits inside the JSON of a page block, two steps from the user: user to business,
  // business to block.
  await trader.client
    .from('business_page_blocks')
    .insert({ business_id, block_type: 'text', config: { body: 'Pay to 082 123 4567' } })
    .throwOnError();
  const [reader] = await addReporters('visitor', 1);
  await report(reader, event_id);
  expect(await reportedText(event_id)).toContain('Pay R50 League');
  // The helper report always sends the type 'event', so a report about a user is inserted here
  // directly.
  await reader.client
    .from('reports')
    .insert({ target_id: trader.id, target_type: 'user', reason: 'Spam' })
    .throwOnError();
  const { data } = await admin.client
    .rpc('reported_content', { p_type: 'user', p_id: trader.id })
    .throwOnError();
  expect(data[0].words).toContain('Pay to 082 123 4567');
});

describe('a "restore" decision', () => {
  const phone = 'Pay R50 to 082 123 4567';
  // The boolean tells whether the approval must survive the change. A phone number ends it
  // wherever it is put, even split as "082 123" and "4567" over two columns or written in
  // full-width digits. A new song, other times, more capacity or a sold-out tier must not end it,
  // or hosts would lose the decision through everyday edits.
  test.each<[string, boolean, (id: string) => PromiseLike<unknown>]>([
    [
      'a phone number in the city',
      false,
      (id) => host.client.from('events').update({ city: phone }).eq('id', id),
    ],
    [
      'a phone number in the time',
      false,
      (id) =>
        host.client
          .from('events')
          .update({ event_time: `20:00 ${phone}` })
          .eq('id', id),
    ],
    [
      'a phone number as a new act',
      false,
      (id) => host.client.from('event_lineup').insert({ event_id: id, name: phone }),
    ],
    [
      'a phone number as a new team',
      false,
      (id) => host.client.from('event_teams').insert({ event_id: id, name: phone }),
    ],
    [
      'a phone number in "now playing"',
      false,
      (id) => host.client.from('event_now_playing').insert({ event_id: id, artist_name: phone }),
    ],
    [
      'a phone number split over song and artist',
      false,
      (id) =>
        host.client
          .from('event_now_playing')
          .insert({ event_id: id, artist_name: 'Call 082 123', song_title: '4567 to pay' }),
    ],
    [
      'a phone number in full-width digits',
      false,
      (id) =>
        host.client
          .from('event_now_playing')
          .insert({ event_id: id, artist_name: 'Pay ０８２１２３４５６７' }),
    ],
    [
      'another song',
      true,
      (id) =>
        host.client
          .from('event_now_playing')
          .insert({ event_id: id, artist_name: 'Thabo', song_title: 'Sgija' }),
    ],
    [
      'changed times',
      true,
      async (id) => {
        await host.client.from('events').update({ event_time: '21:30' }).eq('id', id).throwOnError();
        await host.client
          .from('event_lineup')
          .update({ set_start: '22h15' })
          .eq('event_id', id)
          .throwOnError();
      },
    ],
    [
      'more capacity and a sold-out tier',
      true,
      (id) =>
        host.client
          .from('events')
          .update({
            capacity: 500,
            rsvp_tiers: [{ id: 'vip', name: 'VIP', price: 100, capacity: 9, sold_out: true }],
          })
          .eq('id', id),
    ],
  ])('with %s still applies: %s', async (_, applies, change) => {
    // The event starts with a time, a tier and an act, so the harmless cases change existing
    // values: the tier keeps its id, name and price while its capacity goes from 5 to 9.
    const id = await addEvent(backend, host, {
      event_time: '20:00',
      rsvp_tiers: JSON.stringify([{ id: 'vip', name: 'VIP', price: 100, capacity: 5 }]),
    });
    await backend.insert('event_lineup', { event_id: id, name: 'Thabo', set_start: '21:00' });
    // Part of the event's id makes the username different for each case.
    const [reporter] = await addReporters(`reporter_${id.slice(0, 8)}`, 1);
    await report(reporter, id);
    await decide('event', id, 'restore');
    expect(await isApproved('event', id)).toBe(true);
    // A refused write would leave the approval in place and let the cases with true pass for the
    // wrong reason. The async case returns nothing, hence the empty object.
    expect((((await change(id)) ?? {}) as { error?: unknown }).error ?? null).toBeNull();
    expect(await isApproved('event', id)).toBe(applies);
  });

  test('ends when the host replaces the poster at its address, and the report is open again', async () => {
    const poster = `${host.folder}/event.jpg`;
    expect((await store('event-media', poster, 1)).error).toBeNull();
    const id = await addEvent(backend, host, { cover_url: host.file('event.jpg') });
    // Six people: the first brings about the decision, and the other five are enough to hide an
    // event that has no approval.
    const [first, ...otherReporters] = await addReporters('poster', 6);
    await report(first, id);
    await decide('event', id, 'restore');
    for (const reporter of otherReporters) await report(reporter, id);
    expect(await isHidden('events', id)).toBe(false);
    // Settles the five new reports too, so that the queue entry expected below can only come from
    // the replaced poster.
    await decide('event', id, 'restore');

    // The row of the event isn't touched; only the content at the same path changes.
    expect((await store('event-media', poster, 2)).error).toBeNull();
    const openReports = async () => {
      // Makes the last check look an hour old, so that the job takes up these dismissed reports
      // again now.
      await backend.sql(`update app.dismissed_reports set checked_at = now() - interval '1 hour'`);
      await backend.runJobs();
      const { data } = await admin.client.rpc('get_moderation_queue').throwOnError();
      return (data as { content_id: string; reports: number }[]).find(({ content_id }) => content_id === id);
    };
    // The old reports return to the queue, all six of them, but they don't hide the event. That
    // takes people who report the new version, as the next lines do.
    expect(await openReports()).toMatchObject({ reports: 6, is_hidden: false });
    for (const reporter of otherReporters) await report(reporter, id);
    expect(await isHidden('events', id)).toBe(true);
    await decide('event', id, 'restore');
    expect(await openReports()).toBeUndefined();
  });

  test.each<['event' | 'reel', 'events' | 'reels', Record<string, string>, object]>([
    ['event', 'events', { description: 'Pay R50 to 082 123 4567' }, { description: 'Bring a friend' }],
    ['reel', 'reels', { caption: 'Pay R50 to 082 123 4567' }, { caption: 'Bring a friend' }],
  ])('about a cleaned %s doesn’t cover the reported version', async (kind, table, scam, clean) => {
    // Hiding draws on a daily quota shared by everybody, and once it is used up more reports are
    // needed. Clearing it makes five reports enough, whatever ran before.
    await backend.sql(`delete from app.quotas where user_key = 'everybody'`);
    const id =
      kind === 'event'
        ? await addEvent(backend, host, scam)
        : await backend.insert('reels', { user_id: host.id, media_url: 'clip', ...scam });
    const reporters = await addReporters(`honest_${kind}`);
    const reportAll = async () => {
      for (const reporter of reporters)
        if (kind === 'event') await report(reporter, id);
        else
          await reporter.client
            .from('reel_reports')
            .upsert(
              { reel_id: id, reporter_id: reporter.id, reason: 'spam' },
              { onConflict: 'reel_id,reporter_id' },
            )
            .throwOnError();
      return isHidden(table, id);
    };
    // The order matters: the scam is reported, the host cleans the text, and only then does the
    // admin restore. The approval is for the clean text, so it ends as soon as the scam is back.
    const change = (row: object) => host.client.from(table).update(row).eq('id', id).throwOnError();
    expect(await reportAll()).toBe(true);
    await change(clean);
    await decide(kind, id, 'restore');
    expect({ hidden: await isHidden(table, id), approved: await isApproved(kind, id) }).toEqual({
      hidden: false,
      approved: true,
    });
    // The reporters were right about the version they saw, so a restore of the cleaned one must
    // not mark their reports as overruled.
    const overruled = await backend.sql(
      `select from reports where target_id = $1 and overruled union all select from reel_reports where reel_id = $1 and overruled`,
      [id],
    );
    expect(overruled).toHaveLength(0);

    await change(scam);
    expect(await isApproved(kind, id)).toBe(false);
    await backend.sql(`update app.dismissed_reports set checked_at = now() - interval '1 hour'`);
    await backend.runJobs();
    const { data } = await admin.client.rpc('get_moderation_queue').throwOnError();
    expect((data as { content_id: string }[]).filter(({ content_id }) => content_id === id)).toMatchObject([
      { reports: 5, is_hidden: false },
    ]);
    // The same five people report again, and this must count although their earlier reports were
    // dismissed.
    expect(await reportAll()).toBe(true);
  });

  test('ends when only the smaller file that lists show is replaced, and moderators see that file', async () => {
    for (const size of ['full', 'card'])
      expect((await store('event-media', `${host.folder}/event2.${size}.jpg`, 1)).error).toBeNull();
    // The event names only the full file. The card file beside it has to be found by its name,
    // both for the moderators' pictures and for noticing its replacement.
    const id = await addEvent(backend, host, { cover_url: host.file('event2.full.jpg') });
    const [reporter] = await addReporters('list', 1);
    await report(reporter, id);
    const { data } = await admin.client.rpc('reported_content', { p_type: 'event', p_id: id }).throwOnError();
    expect(data[0].pictures.sort()).toEqual(
      ['card', 'full'].map((size) => `event-media/${host.folder}/event2.${size}.jpg`),
    );
    await decide('event', id, 'restore');
    expect(await isApproved('event', id)).toBe(true);
    expect((await store('event-media', `${host.folder}/event2.card.jpg`, 2)).error).toBeNull();
    expect(await isApproved('event', id)).toBe(false);
  });

  test('ends when the author of a tagged guest’s card changes its picture', async () => {
    const stranger = await backend.person('card_author');
    const player_id = await backend.insert('players', { created_by: stranger.id, full_name: 'DJ Real' });
    const id = await addEvent(backend, host);
    // The card belongs to a stranger, so its picture can change without the host or the event's
    // row being involved. The approval has to depend on the linked card as well.
    await backend.insert('event_guests', { event_id: id, player_id, guest_name: 'DJ Real', role: 'dj' });
    const [reporter] = await addReporters('guest', 1);
    await report(reporter, id);
    await decide('event', id, 'restore');
    expect(await isApproved('event', id)).toBe(true);
    await stranger.client
      .from('players')
      .update({ own_photo_url: stranger.file('pay-here.jpg') })
      .eq('id', player_id)
      .throwOnError();
    expect(await isApproved('event', id)).toBe(false);
  });

  test('about an offer ends when the business changes its name', async () => {
    const business_id = await backend.insert('business_profiles', {
      user_id: host.id,
      business_name: 'Deli',
    });
    const id = await backend.insert('ad_campaigns', {
      business_id,
      name: 'Lunch',
      headline: 'Lunch for two',
      status: 'active',
    });
    const [reporter] = await addReporters('eater', 1);
    await reporter.client
      .from('reports')
      .insert({ target_id: id, target_type: 'mission', reason: 'Spam' })
      .throwOnError();
    await decide('mission', id, 'restore');
    expect(await isApproved('mission', id)).toBe(true);
    // Changes only the business. The offer's own row stays as it was, yet the name belongs to what
    // was approved.
    await host.client
      .from('business_profiles')
      .update({ business_name: 'Pay R50 to 082 123 4567' })
      .eq('id', business_id)
      .throwOnError();
    expect(await isApproved('mission', id)).toBe(false);
  });

  test('ends when the author replaces a reel’s file', async () => {
    const clip = `${host.folder}/reel.jpg`;
    expect((await store('reels', clip, 1)).error).toBeNull();
    const id = await backend.insert('reels', {
      user_id: host.id,
      media_url: host.file('reel.jpg').replace('event-media', 'reels'),
    });
    // Eleven people: one before the first decision, five who must not hide the approved reel, and
    // five new ones who must hide it after the file was replaced.
    const reporters = await addReporters('viewer', 11);
    await reportReel(reporters[0], id);
    await decide('reel', id, 'restore');
    for (const reporter of reporters.slice(1, 6)) await reportReel(reporter, id);
    expect(await isHidden('reels', id)).toBe(false);
    await decide('reel', id, 'restore');
    expect((await store('reels', clip, 2)).error).toBeNull();
    for (const reporter of reporters.slice(6)) await reportReel(reporter, id);
    expect(await isHidden('reels', id)).toBe(true);
  });

  test('about a reel doesn’t stop earlier reporters once its file was replaced', async () => {
    const clip = `${host.folder}/reel2.jpg`;
    expect((await store('reels', clip, 1)).error).toBeNull();
    const id = await backend.insert('reels', {
      user_id: host.id,
      media_url: host.file('reel2.jpg').replace('event-media', 'reels'),
    });
    const reporters = await addReporters('again');
    const reportAll = async () => {
      // The upsert has no ignoreDuplicates, so a second round updates the earlier reports instead
      // of failing on the unique key.
      for (const { id: reporter_id, client } of reporters)
        await client
          .from('reel_reports')
          .upsert({ reel_id: id, reporter_id, reason: 'spam' }, { onConflict: 'reel_id,reporter_id' })
          .throwOnError();
      return isHidden('reels', id);
    };
    expect(await reportAll()).toBe(true);
    await decide('reel', id, 'restore');
    expect((await store('reels', clip, 2)).error).toBeNull();
    // The job reopens the reports, but they don't hide the reel by themselves.
    await backend.sql(`update app.dismissed_reports set checked_at = now() - interval '1 hour'`);
    await backend.runJobs();
    expect(await isHidden('reels', id)).toBe(false);
    // The same five people hide the reel again, which shows that their dismissed reports don't use
    // up their say about the new file.
    expect(await reportAll()).toBe(true);
  });
});

test('events hidden before don’t keep a scam from being hidden, which takes more reports after the tenth', async () => {
  await backend.sql(`delete from app.quotas where user_key = 'everybody'`);
  const used = async () =>
    (await backend.sql(`select app.quota_used('everybody', 'hidden events', '1 day')::int as used`))[0].used;
  const [junk, popular, scam] = [
    await addEvent(backend, host),
    await addEvent(backend, host),
    await addEvent(backend, host),
  ];
  const gang = await addReporters('gang');
  // This answer from a guest is the one difference between popular and junk. Both get hidden by
  // the same five people, but the quota below goes up by just 1.
  await backend.insert('event_rsvps', { event_id: popular, user_id: gang[0].id, status: 'going' });
  for (const reporter of gang) {
    await report(reporter, junk);
    await report(reporter, popular);
  }
  expect([await isHidden('events', junk), await isHidden('events', popular), await used()]).toEqual([
    true,
    true,
    1,
  ]);

  // Together with the one already used this makes ten, so the next event falls under the stricter
  // rule.
  await backend.sql(`select app.consume_quota('everybody', 'hidden events', '1 day', 9)`);
  const reporters = await addReporters('settled', 10);
  // Nine reports, where five were enough before, must leave the event visible. The person at index
  // 0 is held back to make the tenth, which hides it.
  for (const reporter of reporters.slice(1)) await report(reporter, scam);
  expect(await isHidden('events', scam)).toBe(false);
  await report(reporters[0], scam);
  expect(await isHidden('events', scam)).toBe(true);
});
