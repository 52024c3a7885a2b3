/*
 * Starts one test backend for the whole run and checks how a person's age, known from a birthday,
 * a birth year or an age, changes what they may do and who may see or contact them. Five shared
 * people and the follows between them are set up first, and further people are created where a
 * test needs a fresh state. The behaviour under test goes through a person's or guest's own
 * client, while the backend's insert and sql calls mostly prepare rows or read what is stored.
 * Because the tests share one database, global changes such as a raised minimum age must be put
 * back before the next test runs.
 */
import { randomUUID } from 'node:crypto';
import { type Person, startBackend, type TestBackend } from '../../server/testing';
import { addFollow } from './helpers';

/**
 * Set in beforeAll, so code that runs while the tests are still being collected, such as the
 * test.each tables, can't use this or the people below.
 */
let backend: TestBackend;
let kid: Person;
let coach: Person; // followed by the kid
let friend: Person; // follows the kid and is followed back
/**
 * Follows the kid without being followed back. Many tests rely on this to show that a follow
 * towards a minor gives no access; only a follow by the minor does.
 */
let stranger: Person;
let peer: Person; // also 15 years old

/**
 * On 1 January the birthday has already passed this year, so the person is exactly this old on
 * whatever day the tests run. In 2030, 15 gives 2015-01-01, which is 15 whole years.
 */
const bornYearsAgo = (years: number) => `${new Date().getFullYear() - years}-01-01`;
/** Turns "Share events" on, which is off by default for users under 18. */
const share = ({ id, client }: Person) =>
  client.from('profiles').update({ share_events: true }).eq('id', id).throwOnError();
/**
 * The client reports a refusal in the answer instead of throwing, so undefined means that the
 * write was accepted. An update whose filter matches no row also gives undefined.
 */
const refusalOf = async (write: PromiseLike<{ error: { message: string } | null }>) =>
  (await write).error?.message;

beforeAll(async () => {
  backend = await startBackend();
  const born = { birth_date: bornYearsAgo(15) };
  // The names are matched by position: the two people with a birthday come first, then the spread
  // array in the order of its names. Reordering one side would silently swap the roles.
  [kid, peer, coach, friend, stranger] = await Promise.all([
    backend.person('lebo.rides', born),
    backend.person('peer', born),
    ...['coach', 'friend', 'stranger'].map((name) => backend.person(name)),
  ]);
  // The first person follows the second. The kid and the friend follow each other, the coach is
  // followed without following back, and the stranger follows without being followed.
  await Promise.all([
    addFollow(backend, kid, coach),
    addFollow(backend, kid, friend),
    addFollow(backend, friend, kid),
    addFollow(backend, stranger, kid),
  ]);
  // Without this the friend would not find the kid in the crew activity that a later test expects.
  await share(kid);
}, 60_000);
// If the backend failed to start, the variable is still undefined. The optional call keeps this
// hook from adding a second error that distracts from the first.
afterAll(() => backend?.stop());

test('rejects users under 13 by birthday, birth year and age', async () => {
  const thisYear = new Date().getFullYear();
  // A birth year leaves open whether the birthday has passed. This year minus 12 means 11 or 12
  // years old, which is under 13 either way. As the updates are refused, the coach remains an
  // adult for the tests below.
  for (const told of [{ birth_date: bornYearsAgo(12) }, { birth_year: thisYear - 12 }, { age: 12 }])
    expect(await refusalOf(coach.client.from('profiles').update(told).eq('id', coach.id))).toMatch(
      /13 or older/,
    );
  // The sign-up check is called without an account, so the same limit has to hold before a profile
  // exists.
  expect(
    await refusalOf(backend.guest().rpc('check_sign_up', { p_data: { birth_year: thisYear - 12 } })),
  ).toMatch(/13 or older/);
});

test('without an exact birthday, users count as minors all year they turn 18', async () => {
  // With just the year, this person is 17 or 18 today. The backend has to assume the younger age
  // until an exact date settles it.
  const teen = await backend.person('teen', { birth_year: new Date().getFullYear() - 18 });
  // Gives true for each action that was accepted: a message from somebody the teen doesn't follow,
  // and a gig post by the teen. One tests protection by others' age rules, the other a limit on
  // the teen's own actions.
  const opened = async () => [
    !(await stranger.client.from('messages').insert({ recipient_id: teen.id, body: 'Hello' })).error,
    !(await teen.client.from('gig_posts').insert({ title: 'I carry boxes' })).error,
  ];
  expect(await opened()).toEqual([false, false]);
  // The date lies in the birth year already stored, so only the precision changes. That is enough
  // to make the person 18, and it counts at once.
  await teen.client
    .from('profiles')
    .update({ birth_date: bornYearsAgo(18) })
    .eq('id', teen.id);
  expect(await opened()).toEqual([true, true]);
});

test("clearing the birthday, year or age doesn't expose a minor to strangers", async () => {
  const told = [{ birth_date: bornYearsAgo(15) }, { birth_year: new Date().getFullYear() - 15 }, { age: 15 }];
  // Each way of telling the age gets its own user, shy_0 to shy_2, so that what the backend
  // remembers about one can't affect the next.
  for (const [at, born] of told.entries()) {
    const shy = await backend.person(`shy_${at}`);
    const change = (row: object) => shy.client.from('profiles').update(row).eq('id', shy.id).throwOnError();
    await change(born);
    // Afterwards the row holds no age at all. If an unknown age counted as adult, a minor could
    // become visible just by emptying these fields.
    await change({ birth_date: null, birth_year: null, age: null });
    expect((await stranger.client.rpc('shown_profile', { p_user_id: shy.id })).data).toEqual([]);
    // An adult birthday brings the page back. This shows that the empty answer before came from
    // the age and not from a wrong id or a failing call.
    await change({ birth_date: bornYearsAgo(30) });
    expect((await stranger.client.rpc('shown_profile', { p_user_id: shy.id })).data).toHaveLength(1);
  }
});

describe('users without a birthday', () => {
  test("can't be found, messaged or driven by strangers until they add one", async () => {
    // The null birth year leaves the first user without any known age, while the second keeps the
    // helper's defaults and is treated as an adult below. The search for "quiet.on" fits only the
    // first username.
    const [quiet, driver] = [
      await backend.person('quiet.one', { birth_year: null }),
      await backend.person('quiet.driver'),
    ];
    const event_id = await backend.insert('events', { author_id: coach.id, title: 'Fun run' });
    const lift = { event_id, seats_available: 3, departure_area: 'Umlazi' };
    // Promise.all keeps the order of its input, so the first carpool is driven by the user without
    // a birthday and the second by the other one.
    const [ownCarpool, others] = await Promise.all(
      [quiet, driver].map(({ id }) => backend.insert('event_carpools', { ...lift, driver_id: id })),
    );
    const ride = (rider: Person, carpool_id: string) =>
      refusalOf(
        rider.client.from('event_carpool_requests').insert({ carpool_id, event_id, rider_id: rider.id }),
      );
    const write = (from: Person, to: Person) =>
      refusalOf(from.client.from('messages').insert({ recipient_id: to.id, body: 'Hello' }));
    const post = () => refusalOf(quiet.client.from('gig_posts').insert({ title: 'I carry boxes' }));
    // Runs the same six checks before and after the birthday is added: a count of search hits,
    // then five refusals. The refused inserts leave no rows behind, so the second run doesn't meet
    // duplicates.
    const refusals = async () => [
      (await driver.client.rpc('search_people', { p_query: 'quiet.on' })).data.length,
      await write(driver, quiet),
      await ride(driver, ownCarpool),
      await write(quiet, driver),
      await ride(quiet, others),
      await post(),
    ];
    // If the user's own birthday is missing, the error explains how to add it.
    const hint = expect.stringMatching(/Add your birthday on your profile first$/);
    // Used where the missing birthday belongs to the other person. The sender or rider has nothing
    // to add to their own profile, so the test asks only for some error.
    const anyError = expect.any(String);
    expect(await refusals()).toEqual([0, anyError, anyError, hint, hint, hint]);
    // Writing to oneself is refused too, so this can't serve as a way around the missing birthday.
    expect(await write(quiet, quiet)).toBeDefined();
    // Choosing to be findable has no effect while the age is unknown, but the choice is kept. The
    // later count of 1 hit depends on it, since an adult birthday alone doesn't make a user
    // findable.
    await quiet.client.from('profiles').update({ is_discoverable: true }).eq('id', quiet.id).throwOnError();
    expect((await driver.client.rpc('search_people', { p_query: 'quiet.on' })).data).toEqual([]);

    await quiet.client
      .from('profiles')
      .update({ birth_date: bornYearsAgo(30) })
      .eq('id', quiet.id);
    // One search hit, then five times undefined, which means that both messages, both rides and
    // the gig post are now accepted.
    expect(await refusals()).toEqual([1, ...Array(5).fill(undefined)]);
  });

  test('an organiser’s page stays visible to guests', async () => {
    // Has no known age, like the quiet user above. What differs is that this user has published an
    // event.
    const venue = await backend.person('venue.no.birthday', { birth_year: null });
    await venue.client.from('events').insert({ title: 'Jazz', event_date: '2099-01-01' }).throwOnError();
    const guest = backend.guest();
    expect((await guest.rpc('shown_profile', { p_user_id: venue.id })).data).toHaveLength(1);
    // The nested select reads the organiser's profile through the event. If the guest weren't
    // allowed to see that profile, the event would come back with null in its place.
    expect(
      (await guest.from('events').select('profiles(username)').eq('author_id', venue.id)).data,
    ).toMatchObject([{ profiles: { username: venue.username } }]);
  });

  // The first case asks to be findable before giving a birthday, the second never asks. The
  // expected flag differs only at the end, after the user has come back.
  test.each([
    [{ is_discoverable: true }, true],
    [{}, false],
  ])(
    'an adult birthday after %j makes only those findable who chose it, and no disappeared users',
    async (settings, isFound) => {
      const user = await backend.person(`chooser_${isFound}`, { birth_year: null });
      // The function returns the updated row, which is why the checks below can read the flag from
      // its answer.
      const update = (p_updates: object) =>
        user.client.rpc('update_profile', { p_user_id: user.id, p_updates });
      await update(settings).throwOnError();
      await user.client.rpc('panic_disappear').throwOnError();
      // The birthday arrives while the user has disappeared. Even the one who chose to be findable
      // must stay hidden at this point, or adding a birthday would undo the disappearance.
      expect((await update({ birth_date: bornYearsAgo(30) })).data[0].is_discoverable).toBe(false);
      await user.client.rpc('undo_panic').throwOnError();
      // The empty update changes nothing and serves to read the row. Now the earlier choice
      // counts: true for the user who made it, false for the other.
      expect((await update({})).data[0].is_discoverable).toBe(isFound);
    },
  );
});

test('clears fields hidden from minors, so that they can still add a birthday', async () => {
  const teen = await backend.person('chose.first', { birth_year: null });
  const update = (row: object) => teen.client.from('profiles').update(row).eq('id', teen.id).throwOnError();
  // Reads the table with SQL, so that the test sees what is stored and not what a client is
  // allowed to see.
  const readStored = async () => {
    const [row] = await backend.sql('select looking_for, community_tags from profiles where id = $1', [
      teen.id,
    ]);
    return [row.looking_for, row.community_tags];
  };
  // Accepted and stored in full, because no age is known yet.
  await update({ looking_for: 'Dating', community_tags: ['lgbtq'] });
  expect(await readStored()).toEqual(['Dating', ['lgbtq']]);
  // The update must succeed and empty the two fields itself. If it were refused because of the
  // values already there, the user could not add a birthday without finding and clearing them
  // first.
  await update({ birth_date: bornYearsAgo(15) });
  expect(await readStored()).toEqual([null, []]);
  // As a minor, the user can still store this other value for looking_for, but the tags are
  // dropped without an error: ['student'] is sent and [] is stored.
  await update({ looking_for: 'Friends', community_tags: ['student'] });
  expect(await readStored()).toEqual(['Friends', []]);
});

test('raising the minimum age requires a birthday, but locks nobody out', async () => {
  const signUp = (p_data: object) => refusalOf(backend.guest().rpc('check_sign_up', { p_data }));
  const update = ({ id, client }: Person, row: object) =>
    refusalOf(client.from('profiles').update(row).eq('id', id));
  // Created while the minimum is still 13, to stand for a member whose age was never asked.
  const unknown = await backend.person('from_before', { birth_year: null });
  // This setting applies to the whole backend, not just to the people in this test.
  await backend.sql('update app.settings set min_age = 18');
  const refused = expect.stringContaining('You must be 18 or older');
  // With the higher minimum, leaving the birthday out is refused just like being too young. The
  // next two lines show the boundary: 17 is refused and exactly 18 is accepted.
  expect(await signUp({ username: 'new.one' })).toEqual(refused);
  expect(await signUp({ username: 'new.one', birth_date: bornYearsAgo(17) })).toEqual(refused);
  expect(await signUp({ username: 'new.one', birth_date: bornYearsAgo(18) })).toBeUndefined();
  // One member is 15 and the other has no known age. Both can still change fields that have
  // nothing to do with age, although neither could sign up now.
  for (const member of [kid, unknown]) expect(await update(member, { bio: 'Still here' })).toBeUndefined();
  // Changes to the age itself are checked against the new minimum, for a first birthday below it
  // as well as for an adult who removes the birth year.
  expect(await update(unknown, { birth_date: bornYearsAgo(17) })).toEqual(refused);
  expect(await update(coach, { birth_year: null })).toEqual(refused);
  // Later tests create people of 14 and 15, which the raised minimum would refuse.
  await backend.sql('update app.settings set min_age = 13');
});

test("shares a minor's events with mutual followers only after opting in", async () => {
  const born = (years: number) => ({ birth_date: bornYearsAgo(years) });
  // Three people become known minors in different ways: at creation, later through a birth year,
  // and while they have disappeared. Each way has to end with event sharing turned off.
  const [dj, told, laterMinor, hiding] = await Promise.all([
    backend.person('dj'),
    backend.person('told_at_once', born(14)),
    ...['told_later', 'told_in_hiding'].map((name) => backend.person(name)),
  ]);
  const change = ({ id, client }: Person, row: object) =>
    client.from('profiles').update(row).eq('id', id).throwOnError();
  await change(laterMinor, { birth_year: new Date().getFullYear() - 14 });
  // The birthday is set between disappearing and coming back, so undoing the disappearance must
  // not restore the sharing that was on by default before.
  await hiding.client.rpc('panic_disappear').throwOnError();
  await change(hiding, born(14));
  await hiding.client.rpc('undo_panic').throwOnError();

  const event_id = await backend.insert('events', { author_id: coach.id, title: 'Set', venue_name: 'Club' });
  const young = [told, laterMinor, hiding];
  for (const who of young) {
    // With follows in both directions, the sharing setting is the only thing left that can hide
    // the events from the other person.
    await Promise.all([addFollow(backend, who, dj), addFollow(backend, dj, who)]);
    await who.client.from('event_rsvps').insert({ event_id, status: 'going' }).throwOnError();
    await who.client.from('live_checkins').insert({ event_id }).throwOnError();
  }
  // Gives one row per minor and one value per read: feed, crew activity, RSVPs and check-ins. An
  // id anywhere in the answer's text counts as being shown.
  const met = async () => {
    const read = await Promise.all([
      dj.client.rpc('feed_people').throwOnError(),
      dj.client.rpc('crew_activity').throwOnError(),
      dj.client.from('event_rsvps').select('user_id').throwOnError(),
      dj.client.from('live_checkins').select('user_id').throwOnError(),
    ]);
    return young.map(({ id }) => read.map(({ data }) => JSON.stringify(data).includes(id)));
  };
  expect(await met()).toEqual(Array(3).fill([false, false, false, false]));
  // Changing the birthday keeps the setting, even if the user turns 18.
  for (const who of young) {
    await share(who);
    // The repeated 15 covers saving the same date again, and 18 covers coming of age. Neither may
    // reset the choice made just before.
    for (const years of [15, 15, 18]) await change(who, born(years));
  }
  expect(await met()).toEqual(Array(3).fill([true, true, true, true]));
});

test('hides minors from strangers, but not from friends', async () => {
  // Changing their own privacy settings doesn't expose a minor.
  await kid.client.from('profiles').update({ is_discoverable: true }).eq('id', kid.id);
  // Coming back after a disappearance restores visibility settings, so it is a second way in which
  // a minor might end up visible by mistake.
  await kid.client.rpc('panic_disappear');
  await kid.client.rpc('undo_panic');

  // Takes the date from the database, because the test machine may be in another time zone.
  // Together with the times from 00:00 to 23:59, the event is then running whenever the test runs.
  const [{ today }] = await backend.sql('select app.today()::text as today');
  const event = await backend.insert('events', {
    author_id: coach.id,
    title: 'Finals',
    event_date: today,
    event_time: '00:00',
    end_time: '23:59',
    venue_name: 'The Park',
  });
  // Gives the four people the same city, position and online state. The kid would therefore match
  // the searches by place, and an empty result has to come from the age rules.
  await backend.sql(
    `update profiles set city = 'Durban', lat = -29.85, lon = 31.02, is_online = true where id = any ($1)`,
    [[kid.id, stranger.id, peer.id, friend.id]],
  );
  for (const { id } of [kid, stranger, peer, friend]) {
    await backend.insert('event_rsvps', { event_id: event, user_id: id, status: 'going' });
    await backend.insert('live_checkins', { event_id: event, user_id: id });
  }
  await backend.insert('event_vibes', { event_id: event, user_id: kid.id });
  await backend.insert('event_reactions', { event_id: event, user_id: kid.id, reaction_key: 'fire' });
  await backend.insert('stories', { user_id: kid.id, media_url: kid.file('story.jpg') });

  // Taken after the check-ins above were inserted, so that they fall inside the 24 hours asked for
  // below.
  const now = new Date();
  const yesterday = new Date(now.getTime() - 24 * 3_600_000);
  // Lists ways to come across other people, each with a short name that is used in the results. A
  // new lookup that returns people belongs here.
  const lookupsBy = ({ id, client }: Person): [string, PromiseLike<{ data: unknown; error: unknown }>][] => [
    ['search', client.rpc('search_people', { p_query: 'lebo' })],
    ['everybody', client.rpc('search_people')],
    ['city', client.rpc('search_people', { p_city: 'Durban' })],
    ['near', client.rpc('get_safe_nearby_ravazu', { u_lat: -29.85, u_lon: 31.02, radius_km: 10 })],
    ['who was there', client.rpc('who_was_there', { p_from: yesterday, p_to: now })],
    ['guests', client.rpc('event_attendees', { p_event_id: event })],
    ['presence', client.rpc('event_presence', { p_event_id: event })],
    ['crossed paths', client.rpc('get_crossed_paths', { p_user_id: id })],
    ['suggestions', client.rpc('suggested_follows', { p_user: id })],
    ['feed', client.rpc('feed_people')],
    ['crew', client.rpc('crew_activity')],
    ['profiles', client.from('profiles').select('id, username')],
    ['reactions', client.rpc('event_reactors', { p_event_id: event })],
    ['stories', client.from('stories').select('user_id')],
  ];
  // Returns the names of the lookups whose answer contains the kid's id or username, so an empty
  // list means that the kid wasn't found anywhere.
  const findVisitorsAs = async (who: Person) => {
    const met: string[] = [];
    for (const [name, request] of lookupsBy(who)) {
      const { data, error } = await request;
      // A failed lookup returns no people and would look like good hiding. Comparing the name
      // along with the error also shows which lookup failed.
      expect([name, error]).toEqual([name, null]);
      if (new RegExp(`${kid.id}|lebo\\.rides`).test(JSON.stringify(data))) met.push(name);
    }
    return met;
  };
  // Following the kid gives the stranger no access.
  expect([await findVisitorsAs(stranger), await findVisitorsAs(peer)]).toEqual([[], []]);
  // The friend has to find the kid in at least these six. Other lookups may or may not do so,
  // which is why the list is not compared exactly.
  expect(await findVisitorsAs(friend)).toEqual(
    expect.arrayContaining(['guests', 'presence', 'crew', 'profiles', 'reactions', 'stories']),
  );

  const byName = async (client: Person['client'], p_query: string) =>
    (await client.rpc('search_people', { p_query, p_only_names: true })).data as unknown[];
  // The birth year is blank even for the friend, so a search result never tells the age of the
  // minor it finds.
  const kidRow = { id: kid.id, birth_year: null };
  // The full username finds a minor, with the @ sign and capitals ignored, so classmates can still
  // find each other. The online state is true only for the friend, although it is stored as true.
  expect(await byName(peer.client, '@Lebo.Rides')).toMatchObject([{ ...kidRow, is_online: false }]);
  expect(await byName(friend.client, '@Lebo.Rides')).toMatchObject([{ ...kidRow, is_online: true }]);
  const page = async ({ client }: Person) =>
    (await client.rpc('shown_profile', { p_username: 'lebo.rides' })).data;
  expect([await page(stranger), await page(friend)]).toMatchObject([
    [{ is_online: false }],
    [{ is_online: true }],
  ]);
  // Without an account, even the full username finds nobody.
  expect(await byName(backend.guest(), 'lebo.rides')).toEqual([]);
});

test('keeps the alias on posts written before the 18th birthday', async () => {
  const [writer, pal, passer] = await Promise.all([
    backend.person('ayanda.grows', { birth_date: bornYearsAgo(17) }),
    backend.person('her_pal'),
    backend.person('passes_by'),
  ]);
  await Promise.all([addFollow(backend, writer, pal), addFollow(backend, pal, writer)]);
  const event_id = await backend.insert('events', { author_id: coach.id, title: 'Farewell' });
  const reel_id = await backend.insert('reels', { user_id: coach.id, media_url: 'clip' });
  // Keyed by table name, because the same rows are used three times: to post as a minor, to find
  // the tables to backdate, and to post again as an adult.
  const rows = {
    echoes: { event_id, body: 'Home alone' },
    event_chat_messages: { event_id, message: 'Home alone' },
    event_gallery: { event_id, url: writer.file('me.jpg') },
    event_reactions: { event_id, reaction_key: 'fire' },
    reel_comments: { reel_id, body: 'Home alone' },
  };
  const post = async (table: string, row: object) =>
    writer.client
      .from(table)
      .insert({ ...row, user_id: writer.id })
      .throwOnError();
  for (const [table, row] of Object.entries(rows)) await post(table, row);
  // Kept out of the rows above, so this reel isn't backdated later. It stays dated today, which
  // decides how it is signed after the birthday.
  await post('reels', { media_url: writer.file('clip.mp4') });
  const signed = async ({ client }: Person) => {
    const at = { p_event_id: event_id };
    const lists = {
      echoes: client.rpc('event_echoes', { ...at, p_newest: true }),
      lines: client.rpc('event_lines', at),
      photos: client.rpc('event_photos', at),
      reactions: client.rpc('event_reactors', at),
      comments: client.rpc('read_reel_comments', { p_reel_id: reel_id }),
      reels: client.rpc('watch_reels'),
    };
    const names: string[] = [];
    for (const [name, list] of Object.entries(lists)) {
      const { data } = await list.throwOnError();
      // Splitting at the quoted username gives one part more than there are matches: one match
      // gives two parts, minus 1 is 1. Posts signed with an alias are not counted.
      const count = JSON.stringify(data).split('"ayanda.grows"').length - 1;
      if (count) names.push(`${count} ${name}`);
    }
    return names;
  };
  const all = ['1 echoes', '1 lines', '1 photos', '1 reactions', '1 comments', '1 reels'];
  // While the writer is 17, the stranger sees the real name on nothing and the mutual follower
  // sees it on all six.
  expect([await signed(passer), await signed(pal)]).toEqual([[], all]);

  // Moves these posts to two days ago, which is before the 18th birthday set below.
  for (const table of Object.keys(rows))
    await backend.sql(`update ${table} set created_at = created_at - interval '2 days' where user_id = $1`, [
      writer.id,
    ]);
  // Makes today the 18th birthday, by the database's own date.
  await backend.sql(`update profiles set birth_date = app.today() - interval '18 years' where id = $1`, [
    writer.id,
  ]);
  // The reel was posted today and so carries the name. The five backdated posts keep the alias for
  // the stranger, while the mutual follower still sees the name on everything.
  expect([await signed(passer), await signed(pal)]).toEqual([['1 reels'], all]);
  for (const table of ['echoes', 'event_chat_messages'] as const) await post(table, rows[table]);
  // There are now two posts in each of these two tables, but only the new one is signed. A count
  // of 2 would mean that the older post had lost its alias.
  expect(await signed(passer)).toEqual(['1 echoes', '1 lines', '1 reels']);
});

test("posts and ids don't reveal a minor without the full name", async () => {
  const writer = await backend.person('thabo.writes', { birth_date: bornYearsAgo(15) });
  const [passer, pal] = await backend.people('passer_by', 'class_mate');
  await Promise.all([addFollow(backend, writer, pal), addFollow(backend, pal, writer)]);
  const event_id = await backend.insert('events', { author_id: coach.id, title: 'Gala' });
  const reel_id = await backend.insert('reels', { user_id: coach.id, media_url: 'clip' });
  const echo = { user_id: writer.id, body: 'Go!' };
  expect(await refusalOf(writer.client.from('echoes').insert({ event_id, ...echo }))).toBeUndefined();
  expect(await refusalOf(writer.client.from('reel_comments').insert({ reel_id, ...echo }))).toBeUndefined();
  const clip = { user_id: writer.id, media_url: writer.file('clip.mp4') };
  expect(await refusalOf(writer.client.from('reels').insert(clip))).toBeUndefined();

  const { id } = writer;
  // Collects the names of the answers that give the writer away. It is called again after the
  // stranger has used the full username, to show what that opens.
  const findLeaks = async (client: Person['client']) => {
    const responses = {
      echo: client.rpc('event_echoes', { p_event_id: event_id }),
      comment: client.rpc('read_reel_comments', { p_reel_id: reel_id }),
      reel: client.rpc('watch_reels'),
      row: client.from('profiles').select('username').eq('id', id),
      page: client.rpc('shown_profile', { p_user_id: id }),
      ties: client.rpc('ties_with', { p_user_id: id }),
      friends: client.rpc('follow_list', { p_user_id: id, p_mode: 'following' }),
    };
    const told: string[] = [];
    for (const [name, answer] of Object.entries(responses)) {
      const { data } = (await answer) as { data: unknown[] };
      // These three lists can hold other people's posts too, so only the name in the text counts.
      // The other answers are about this one id, so any row at all is a leak.
      const isListed = ['echo', 'comment', 'reel'].includes(name);
      if (isListed ? JSON.stringify(data).includes('thabo') : data?.length) told.push(name);
    }
    return told;
  };
  expect([await findLeaks(passer.client), await findLeaks(backend.guest())]).toEqual([[], []]);
  expect(await findLeaks(pal.client)).toEqual(['echo', 'comment', 'reel', 'row', 'page', 'ties', 'friends']);
  // Tries to follow the writer with nothing but the id, which a stranger could have picked up from
  // a post.
  const lockIn = () =>
    refusalOf(passer.client.rpc('follow_user', { p_follower_id: passer.id, p_following_id: writer.id }));
  expect(await lockIn()).toMatch(/not possible with this person/);
  // Blocking the account and reading the block list doesn't reveal the name.
  const blockedBy = async ({ id: blocker_id, client }: Person) => {
    await client.from('user_blocks').insert({ blocker_id, blocked_id: id }).throwOnError();
    const { data } = await client.rpc('blocked_people');
    await client.from('user_blocks').delete().eq('blocked_id', id).throwOnError();
    return data!.map(({ username }: { username: string }) => username);
  };
  const mate = await backend.person('other_mate');
  // Follows the writer without being followed back. That is enough to see the real username in the
  // block list, as this person knew it before.
  await addFollow(backend, mate, writer);
  // The stranger gets two capitalised words written together instead of the username.
  expect([await blockedBy(passer), await blockedBy(mate)]).toEqual([
    [expect.stringMatching(/^([A-Z][a-z]+){2}$/)],
    ['thabo.writes'],
  ]);

  expect((await backend.guest().rpc('shown_profile', { p_username: 'thabo.writes' })).data).toEqual([]);
  // From here on the order matters: giving the full username, in any case, is what lets this
  // person open the page. The earlier checks by id must therefore come before it.
  expect((await passer.client.rpc('shown_profile', { p_username: 'Thabo.Writes' })).data).toHaveLength(1);
  // The page, the ties and the follow list now open by id as well. The posts stay under the alias
  // and the profiles row stays closed, since knowing the name isn't the same as being followed.
  expect(await findLeaks(passer.client)).toEqual(['page', 'ties', 'friends']);
  expect(await lockIn()).toBeUndefined();
});

test('views, likes and Echoes name a minor only to friends', async () => {
  const notices = async (host: Person) => {
    const event = await backend.insert('events', { author_id: host.id, title: 'Fun run' });
    await backend.insert('event_vibes', { event_id: event, user_id: kid.id });
    const echo = await backend.insert('echoes', { event_id: event, user_id: kid.id, body: 'Nice' });
    // Each type of notification is paired with the subject it is about: the host for a profile
    // view, the event for a vibe and the post for an echo.
    for (const [p_type, p_subject_id] of Object.entries({ profile_view: host.id, vibe: event, echo }))
      await kid.client.rpc('send_notification', { p_type, p_subject_id }).throwOnError();
    const { data } = await host.client.from('notifications').select('type, title, actor_id').order('type');
    // Only the first word of the title is compared, as this is where a name would stand.
    return data!.map(({ type, title, actor_id }) => [type, title.split(' ')[0], actor_id]);
  };
  // The stranger gets no notice of the profile view at all, and the other two have no actor. The
  // lists are compared in full, so any earlier notification to the stranger or the friend would
  // break this test.
  expect(await notices(stranger)).toEqual([
    ['echo', 'Someone', null],
    ['vibe', 'New', null],
  ]);
  expect(await notices(friend)).toEqual([
    ['echo', 'lebo.rides', kid.id],
    ['profile_view', 'lebo.rides', kid.id],
    ['vibe', 'New', kid.id],
  ]);
});

test('limits guessing usernames of undiscoverable users, except for their coach', async () => {
  // Creates 25 users in one statement, straight in the auth table. The queries below expect a
  // profile for each. Their birth year makes them 14 or 15, so they can only be found by full
  // username.
  await backend.sql(
    `
    insert into auth.users (id, email, raw_user_meta_data)
    select gen_random_uuid(), 'pupil' || n || '@example.com', jsonb_build_object('username', 'pupil' || n, 'birth_year', $1::integer)
    from generate_series(1, 25) n`,
    [new Date().getFullYear() - 15],
  );
  const guesser = await backend.person('guesser');
  const searchResults = await Promise.all(
    Array.from({ length: 25 }, (_, index) =>
      guesser.client.rpc('search_people', { p_query: `pupil${index + 1}` }),
    ),
  );
  // Of 25 correct guesses, 20 are answered. The searches run at the same time, so the test checks
  // how many succeed and not which ones.
  expect(searchResults.filter(({ data }) => data?.length)).toHaveLength(20);
  // Opening profiles by username has the same limit, and signed-out users can't open any.
  await backend.sql(
    `update profiles set birth_year = 1990, is_discoverable = false where username like 'pupil%'`,
  );
  // A new person is needed, because the guesser has already used up their lookups.
  const visitor = await backend.person('visitor');
  const pages = async ({ client }: Pick<Person, 'client'>) => {
    const opened = Array.from({ length: 25 }, (_, index) =>
      client.rpc('shown_profile', { p_username: `pupil${index + 1}` }),
    );
    return (await Promise.all(opened)).filter(({ data }) => data?.length).length;
  };
  expect([await pages(visitor), await pages({ client: backend.guest() })]).toEqual([20, 0]);

  const coaches = await backend.person('coach_of_25');
  // The pupils are the followers here. Somebody they follow can look up all 25, more than the 20
  // allowed to others.
  await backend.sql(
    `insert into follows (follower_id, following_id) select id, $1 from profiles where username like 'pupil%'`,
    [coaches.id],
  );
  // The name pupil1 is also the start of pupil10 to pupil19, so exactly one result shows that only
  // the full username matches.
  for (let at = 1; at <= 25; at++)
    expect((await coaches.client.rpc('search_people', { p_query: `pupil${at}` })).data).toHaveLength(1);
});

test('minors receive messages and invitations only from people they follow', async () => {
  const write = (from: Person, to: Person) =>
    refusalOf(from.client.from('messages').insert({ sender_id: from.id, recipient_id: to.id, body: 'Hi' }));
  // The error is the same as for a block, so that it doesn't reveal the user's age.
  const rlsError = 'new row violates row-level security policy for table "messages"';
  expect(await write(stranger, kid)).toBe(rlsError);
  // The kid follows the coach and the friend, so both may write. The peer is also 15 but doesn't
  // follow the stranger, who gets the same error as before.
  expect([await write(coach, kid), await write(friend, kid), await write(stranger, peer)]).toEqual([
    undefined,
    undefined,
    rlsError,
  ]);
  expect(await write(kid, coach)).toBeUndefined();
  // In the other direction the error can say what to do, because it tells the kid nothing about
  // somebody else.
  expect(await write(kid, stranger)).toMatch(/follow them first/);

  // Tries four invitations as this person: to a crew, to a club, to an open event and to one for
  // adults. The first two give an error or undefined, the last two the number of people invited.
  const invite = async (from: Person) => {
    const crew = (await from.client.rpc('create_crew', { p_name: 'Squad' })).data;
    const club = await backend.insert('clubs', { name: `Club of ${from.id}`, owner_id: from.id });
    const events = await Promise.all(
      [null, 18].map((min_age) => backend.insert('events', { author_id: from.id, title: 'Trials', min_age })),
    );
    const toEvent = async (event: string) =>
      (await from.client.rpc('invite_to_event', { p_event_id: event, p_user_ids: [kid.id] })).data;
    return [
      await refusalOf(
        from.client
          .from('crew_invites')
          .insert({ crew_id: crew.id, inviter_id: from.id, invitee_id: kid.id }),
      ),
      await refusalOf(
        from.client
          .from('club_invitations')
          .insert({ club_id: club, inviter_id: from.id, invitee_id: kid.id }),
      ),
      await toEvent(events[0]),
      await toEvent(events[1]),
    ];
  };
  const no = expect.stringMatching(/not possible with this person/);
  // Being followed by the kid opens the first three to the coach. The event for adults still
  // reaches 0 people, since the kid is 15.
  expect([await invite(stranger), await invite(coach)]).toEqual([
    [no, no, 0, 0],
    [undefined, undefined, 1, 0],
  ]);
});

test("unfollowed users can't contact a minor through reactions or see their presence", async () => {
  const [teen, man] = [
    await backend.person('lwazi', { birth_date: bornYearsAgo(15) }),
    await backend.person('man'),
  ];
  const followId = await addFollow(backend, teen, man);
  const message = { sender_id: teen.id, recipient_id: man.id, body: 'Hi' };
  // The id is needed because the reactions below are updates of this message, made by its
  // recipient.
  const { data } = await teen.client.from('messages').insert(message).select('id').single();
  await man.client
    .from('messages')
    .insert({ sender_id: man.id, recipient_id: teen.id, body: 'Hello' })
    .throwOnError();
  await teen.client.rpc('stay_online').throwOnError();
  const { data: crew } = await teen.client.rpc('create_crew', { p_name: 'Sunday' });
  // Adds another tie besides the conversation. Neither may keep the teen's presence visible once
  // the follow is gone.
  const invite = { crew_id: crew.id, inviter_id: teen.id, invitee_id: man.id };
  await teen.client.from('crew_invites').insert(invite).throwOnError();
  const react = (reaction: string | null) =>
    refusalOf(man.client.from('messages').update({ reaction }).eq('id', data!.id));
  // Reads the online state in two ways: as a flag on the conversation partner and as a row of the
  // profiles table.
  const readPresence = async () => [
    (await man.client.rpc('get_conversations')).data[0].partner.is_online,
    (await man.client.from('profiles').select('is_online').eq('id', teen.id)).data,
  ];
  expect([await react('🔥'), await readPresence()]).toEqual([undefined, [true, [{ is_online: true }]]]);
  await teen.client.from('follows').delete().eq('id', followId).throwOnError();
  // A reaction is free text here and could carry a phone number, so it is refused like a message.
  // The conversation stays listed but shows the teen as offline, and the profile row is gone.
  expect([await react('call 0821234567'), await readPresence()]).toEqual(['permission denied', [false, []]]);
  // Removing a reaction sends nothing to the teen, so it stays allowed.
  expect(await react(null)).toBeUndefined();
});

test("unfollowing or blocking the driver cancels a minor's seat", async () => {
  const [teen, man] = [
    await backend.person('naledi', { birth_date: bornYearsAgo(15) }),
    await backend.person('driver'),
  ];
  const followId = await addFollow(backend, teen, man);
  const event_id = await backend.insert('events', { author_id: coach.id, title: 'Fun run' });
  // Each call offers a new carpool by the same driver and asks for one seat in it, so the two
  // requests below don't compete.
  const request = async () => {
    const lift = { event_id, driver_id: man.id, seats_available: 3, departure_area: 'Umlazi' };
    const carpool_id = await backend.insert('event_carpools', lift);
    const seat = { event_id, carpool_id, rider_id: teen.id };
    return (await teen.client.from('event_carpool_requests').insert(seat).select('id').single()).data!.id;
  };
  const [pendingRequest, acceptedRequest] = await Promise.all([request(), request()]);
  const accept = (p_request_id: string) =>
    refusalOf(man.client.rpc('accept_carpool_request', { p_request_id, p_driver_id: man.id }));
  expect(await accept(acceptedRequest)).toBeUndefined();
  await teen.client.from('follows').delete().eq('id', followId).throwOnError();
  // The request made while the follow existed can't be accepted afterwards, or the driver could
  // still get the minor into the car.
  expect(await accept(pendingRequest)).toMatch(/not open to you/);
  const told = `select (select p.username from profiles p where p.id = n.recipient_id) as who, n.title from notifications n
    where n.event_id = $1 and n.type = 'lift_off' order by 1`;
  // Two requests existed, but each person is told once. The request that was never accepted adds
  // no notice of its own.
  expect(await backend.sql(told, [event_id])).toEqual([
    { who: 'driver', title: "A rider isn't coming along" },
    { who: 'naledi', title: 'Your lift is off 🚫' },
  ]);
  // The select without columns returns one empty object per row, so an empty array means that no
  // seat is left.
  const seats = () => backend.sql('select from event_carpool_requests where rider_id = $1', [teen.id]);
  expect(await seats()).toEqual([]);
  // A block deletes the seat. If it only hid the seat, ending the block would restore it.
  await addFollow(backend, teen, man);
  expect(await accept(await request())).toBeUndefined();
  await teen.client.from('user_blocks').insert({ blocker_id: teen.id, blocked_id: man.id }).throwOnError();
  expect(await seats()).toEqual([]);
});

test('a minor host gets reviews only from followed users, stars from all', async () => {
  const event_id = await backend.insert('events', {
    author_id: kid.id,
    title: 'Skate day',
    event_date: '2026-01-01',
  });
  // Uses upsert, so the same person can rate again without hitting a duplicate row.
  const rate = (from: Person, review: string | null) =>
    refusalOf(from.client.from('event_ratings').upsert({ event_id, user_id: from.id, rating: 5, review }));
  // The array is evaluated from left to right: the stranger's review is refused, the same stars
  // without words are accepted, and the coach may write because the kid follows them.
  expect([
    await rate(stranger, 'I know your school'),
    await rate(stranger, null),
    await rate(coach, 'Well done'),
  ]).toEqual([expect.stringMatching(/unless the host follows you/), undefined, undefined]);
  // The stranger now has a rating without text. This tries to add the words afterwards through the
  // function instead of the table, where the same rule has to hold.
  const secondReview = stranger.client.rpc('submit_event_rating', {
    p_event_id: event_id,
    p_user_id: stranger.id,
    p_rating: 5,
    p_review: 'Call me',
  });
  expect(await refusalOf(secondReview)).toMatch(/unless the host follows you/);
});

test('minors receive gifts only from people they follow', async () => {
  const p_event_id = await backend.insert('events', { author_id: kid.id, title: 'Live set' });
  // The gift id is random and belongs to no gift. The error therefore tells how far a call got:
  // the stranger stops at the follow check, while the coach passes it and fails only at the
  // missing gift.
  const gift = { p_id: randomUUID(), p_host_id: kid.id, p_event_id, p_gift_id: randomUUID(), p_price: 10 };
  const give = ({ id, client }: Person) =>
    refusalOf(client.rpc('process_gift', { ...gift, p_sender_id: id }));
  expect(await give(stranger)).toMatch(/not possible with this person/);
  expect(await give(coach)).toMatch(/no such gift/);
});

test("crews and clubs reveal minors only to the club's owner", async () => {
  const [founder, owner] = await backend.people('crew_founder', 'club_owner');
  const crew_id = await backend.insert('crews', { name: 'Summer', owner_id: founder.id });
  const club_id = await backend.insert('clubs', { name: 'Rovers', owner_id: owner.id });
  for (const { id: user_id } of [kid, stranger, friend]) {
    await backend.insert('crew_members', { crew_id, user_id });
    await backend.insert('club_memberships', { club_id, user_id });
  }
  // Counts rows for the club's list of names, the kid's page and the kid's row with the online
  // state.
  const reads = async ({ client }: Person) => [
    (await client.rpc('club_names', { p_club_id: club_id })).data.length,
    (await client.rpc('shown_profile', { p_user_id: kid.id })).data.length,
    (await client.from('profiles').select('is_online').eq('id', kid.id)).data!.length,
  ];
  // Only users whom the kid follows see the online status.
  expect([await reads(founder), await reads(friend), await reads(owner)]).toEqual([
    [0, 0, 0],
    [0, 1, 1],
    [1, 1, 0],
  ]);
  const followId = await addFollow(backend, kid, owner);
  expect(await reads(owner)).toEqual([1, 1, 1]);
  // Ends the follow again, so that the checks below depend only on owning the club.
  await kid.client.from('follows').delete().eq('id', followId).throwOnError();
  // A user with a pending deletion can't be blocked, and therefore can't see the kid.
  const leave = (when: string) =>
    backend.sql(`update profiles set deleted_at = ${when} where id = $1`, [owner.id]);
  await leave('now()');
  expect(await reads(owner)).toEqual([0, 0, 0]);
  await leave('null');
  expect(await reads(owner)).toEqual([1, 1, 0]);
  // The kid leaves the club with their own client. The owner's access rests on the active
  // membership, so it ends with it.
  await kid.client.from('club_memberships').update({ is_active: false }).match({ club_id, user_id: kid.id });
  expect(await reads(owner)).toEqual([0, 0, 0]);
});

test("inviting or rating a minor doesn't reveal their clubs or matches", async () => {
  const club_id = await backend.insert('clubs', { name: 'Under 16', owner_id: coach.id });
  await backend.insert('club_memberships', { club_id, user_id: kid.id });
  const event_id = await backend.insert('events', { author_id: coach.id, title: 'Cup' });
  const card = { full_name: 'Sipho', date_of_birth: bornYearsAgo(15), created_by: coach.id };
  const player_id = await backend.insert('players', card);
  const athlete = await backend.insert('sport_athletes', { event_id, player_id, name: 'Sipho' });
  // The athlete plays in the first match and not in the second, which gives one pair of answers to
  // compare below.
  const matches = await Promise.all(
    [{ home_athlete_id: athlete }, {}].map((side) =>
      backend.insert('sport_matches', { event_id, status: 'live', ...side }),
    ),
  );
  // Returns four answers in pairs: inviting a member and a non-member, then rating the player in a
  // match they played and in one they didn't.
  const tries = ({ id, client }: Person) =>
    Promise.all([
      ...[kid, peer].map((who) =>
        refusalOf(client.from('club_invitations').insert({ club_id, inviter_id: id, invitee_id: who.id })),
      ),
      ...matches.map((match_id) =>
        refusalOf(
          client.from('player_match_ratings').insert({ player_id, match_id, rater_id: id, rating: 9 }),
        ),
      ),
    ]);
  const [theirs, others, plays, rests] = await tries(stranger);
  // For a stranger the two answers of each pair must be identical. Any difference would tell
  // whether the minor is in the club or played in the match.
  expect([theirs, plays]).toEqual([others, rests]);
  // The coach owns the club, the event and the player's card, and so gets the precise reasons. The
  // peer doesn't follow the coach and can't be invited by them either.
  expect(await tries(coach)).toEqual([
    expect.stringContaining('already in the club'),
    expect.stringContaining('not possible with this person'),
    undefined,
    expect.stringContaining('did not play'),
  ]);
});

test("an RSVP to a minor's event doesn't give access to their profile", async () => {
  const event_id = await backend.insert('events', { author_id: kid.id, title: 'My birthday' });
  const guest = await backend.person('birthday_guest');
  for (const { id: user_id } of [guest, friend])
    await backend.insert('event_rsvps', { event_id, user_id, status: 'going' });
  // Tries three ways to the same minor: the profiles table, the page and the signals table. The
  // guest must get nothing from any of them, although both guests have an RSVP.
  const readAges = async ({ client }: Person) => [
    (await client.from('profiles').select('username').eq('id', kid.id)).data!.length,
    (await client.rpc('shown_profile', { p_user_id: kid.id })).data.length,
    (await client.from('profile_signals').select('is_online').eq('user_id', kid.id)).data!.length,
  ];
  expect([await readAges(guest), await readAges(friend)]).toEqual([
    [0, 0, 0],
    [1, 1, 1],
  ]);
});

test('hosts see the profile of a minor with an RSVP, not their presence', async () => {
  const event_id = await backend.insert('events', { author_id: stranger.id, title: 'Gaming night' });
  for (const { id: user_id } of [kid, coach])
    await backend.insert('event_rsvps', { event_id, user_id, status: 'going' });
  // The two scores differ, so finding one in the sample below points to the right person. Both
  // people are stored as online, so a false can only come from hiding.
  await backend.sql(
    `update profiles set is_online = true, vibe_score = case id when $1 then 15.25 else 40.75 end where id in ($1, $2)`,
    [kid.id, coach.id],
  );
  // The first value tells whether the score on the person's page also appears in the sample.
  // Reading it from the first row would throw if the host couldn't open the page, so this checks
  // that access too.
  const told = async ({ id: p_user_id, username }: Person) => [
    (await stranger.client.rpc('score_sample')).data.includes(
      (await stranger.client.rpc('shown_profile', { p_user_id })).data[0].vibe_score,
    ),
    (await stranger.client.rpc('shown_profile', { p_user_id })).data[0].is_online,
    (await stranger.client.rpc('search_people', { p_query: username })).data[0].is_online,
    (await stranger.client.from('profile_signals').select('is_online').eq('user_id', p_user_id)).data!.length,
    (await stranger.client.from('profiles').select('is_online').eq('id', p_user_id)).data!.length,
  ];
  expect([await told(kid), await told(coach)]).toEqual([
    [false, false, false, 0, 0],
    [true, true, true, 1, 1],
  ]);
});

test("a follower who isn't followed back sees neither a minor's events nor birthday", async () => {
  // Makes today the host's 15th birthday by the database's date. Otherwise the birthday lookup
  // would be empty for both followers and prove nothing.
  const [{ today }] = await backend.sql(`select (app.today() - interval '15 years')::date::text as today`);
  const host = await backend.person('party_host', { birth_date: today });
  const [fan, pal] = await backend.people('party_fan', 'party_pal');
  await Promise.all([
    addFollow(backend, fan, host),
    addFollow(backend, pal, host),
    addFollow(backend, host, pal),
    share(host),
  ]);
  await backend.insert('events', { author_id: host.id, title: 'My party', venue_name: 'At home' });
  // The fragment "os" occurs in the host's username but not in the event's title or venue. A hit
  // would reveal to the fan whose event it is, so a part of the name must give as little as the
  // full one.
  const told = async ({ client }: Person) => [
    (await client.rpc('crew_activity')).data.length,
    (await client.rpc('birthdays_on', { p_user_ids: [host.id] })).data.length,
    (await client.rpc('search_events_fts', { search_query: host.username })).data.length,
    (await client.rpc('search_events_fts', { search_query: 'os' })).data.length,
    (await client.rpc('shown_profile', { p_user_id: host.id })).data[0].share_events,
  ];
  // Sharing is turned on, but the fan is shown false. The setting itself would otherwise reveal
  // that there is something to see.
  expect([await told(fan), await told(pal)]).toEqual([
    [0, 0, 0, 0, false],
    [1, 1, 1, 1, true],
  ]);
});

test('recommends only suitable events to minors, and none targeted by strangers', async () => {
  await backend.sql(`update profiles set gender = 'female' where id = $1`, [kid.id]);
  // Returns 1 if the event was routed to the kid and 0 if not, as read by the kid. The last
  // argument can add event columns such as a minimum age.
  const countReached = async (host: Person, audience: object, row = {}) => {
    const targetedEvent = { author_id: host.id, title: 'Clinic', audience: JSON.stringify(audience), ...row };
    const event = await backend.insert('events', targetedEvent);
    await host.client.rpc('route_event', { p_event_id: event });
    return (await kid.client.from('event_traffic_routes').select('event_id').eq('event_id', event)).data!
      .length;
  };
  const young = { age_min: 13, age_max: 17 };
  const girls = { ...young, genders: ['female'], match_mode: 'all' };
  // Somebody the kid follows may target by gender. The second event fits the audience of 13 to 17,
  // but its own minimum of 16 excludes the kid, who is 15.
  expect([await countReached(coach, girls), await countReached(coach, young, { min_age: 16 })]).toEqual([
    1, 0,
  ]);
  // A stranger may reach minors by age range alone, but not once the audience also names a gender.
  expect([await countReached(stranger, young), await countReached(stranger, girls)]).toEqual([1, 0]);
  // With `match_mode: 'any'` the age still has to match; otherwise an event for minors would reach only
  // adults.
  const anyOf = { ...girls, match_mode: 'any' };
  const ofNoAge = { genders: ['female'], match_mode: 'any' };
  // The gender alone gives 0, although the kid matches it. With the age range added, the kid's 15
  // lies within 13 to 17 and the event arrives.
  expect([await countReached(stranger, ofNoAge), await countReached(stranger, anyOf)]).toEqual([0, 1]);
});

describe('events with an age limit', () => {
  // The part that two messages have in common. One goes on with "first" for a missing birthday,
  // the other with "if this is a mistake" for one that is too young.
  const birthdayError = 'this Yolv is 18+. Add your birthday on your profile';
  const limited = async () =>
    backend.insert('events', {
      author_id: coach.id,
      title: 'Late night',
      event_date: '2099-01-01',
      min_age: 18,
    });
  // The upsert names the columns of the conflict, so the same person can answer again after a
  // refusal or an earlier RSVP.
  const answer = (who: Person, event_id: string) =>
    refusalOf(
      who.client
        .from('event_rsvps')
        .upsert({ event_id, user_id: who.id, status: 'going' }, { onConflict: 'event_id,user_id' }),
    );
  // Expects the change to be saved each time. A changed birthday isn't refused, it just doesn't
  // count yet.
  const setBirthday = async (who: Person, birth_date: string | null) =>
    expect(
      await refusalOf(who.client.from('profiles').update({ birth_date }).eq('id', who.id)),
    ).toBeUndefined();

  test('require a birthday, and ignore a changed one for 30 days', async () => {
    const event = await limited();
    const guest = await backend.person('guest', { birth_year: 1990 });
    // Born in 1990 and clearly an adult, but the year isn't enough here: the event asks for an
    // exact birthday.
    expect(await answer(guest, event)).toBe(`permission denied: ${birthdayError} first`);
    await setBirthday(guest, bornYearsAgo(16));
    expect(await answer(guest, event)).toBe(`permission denied: ${birthdayError} if this is a mistake`);
    // Clearing the field before entering an adult date must not look like a first birthday, or the
    // waiting period could be skipped in two steps.
    await setBirthday(guest, null);
    await setBirthday(guest, bornYearsAgo(30));
    expect(await answer(guest, event)).toMatch(/a changed birthday counts after 30 days/);
    // Moves the recorded change back by 31 days, just past the limit, instead of waiting.
    await backend.sql(`update app.former_birthdays set changed_at = now() - interval '31 days'`);
    expect(await answer(guest, event)).toBeUndefined();

    // This user had no birthday before, so the first one counts at once.
    const grown = await backend.person('grown');
    await setBirthday(grown, bornYearsAgo(30));
    expect(await answer(grown, event)).toBeUndefined();
  });

  test.each([{ birth_date: bornYearsAgo(16) }, { birth_year: new Date().getFullYear() - 16 }])(
    'ignore a changed birthday after %j everywhere',
    async (born) => {
      const event_id = await limited();
      const open = await backend.insert('events', { author_id: coach.id, title: 'Fun run' });
      const lift = { event_id: open, driver_id: coach.id, seats_available: 3, departure_area: 'Umlazi' };
      await backend.insert('event_carpools', lift);
      // Reels left by other tests would make the list non-empty. Now the only one is the clip for
      // adults inserted next.
      await backend.sql('delete from reels');
      await backend.insert('reels', { user_id: coach.id, media_url: 'clip', min_age: 18 });
      const teen = await backend.person(`teen_${randomUUID().slice(0, 8)}`, born);
      await setBirthday(teen, bornYearsAgo(30));
      // Gives true for each thing that is open to the teen: the event for adults, the reel for
      // adults, the list of lifts and a gig post. All four have to go by the old age until the
      // change counts.
      const opened = async () => [
        (await answer(teen, event_id)) === undefined,
        (await teen.client.rpc('watch_reels')).data.length > 0,
        (await teen.client.rpc('event_lifts', { p_event_id: open })).data.length > 0,
        (await refusalOf(teen.client.from('gig_posts').insert({ title: 'I carry boxes' }))) === undefined,
      ];
      expect(await opened()).toEqual([false, false, false, false]);
      await backend.sql(`update app.former_birthdays set changed_at = now() - interval '31 days'`);
      expect(await opened()).toEqual([true, true, true, true]);
    },
  );

  test('apply the age limit to all actions, but not to the team', async () => {
    const event = await limited();
    const mine = { event_id: event, user_id: kid.id };
    // This row and the next ones belong to the coach and are inserted by the backend. The attempts
    // below need their ids, so that a missing parent row can't be the reason for a refusal.
    const echo = await backend.insert('echoes', { event_id: event, user_id: coach.id, body: 'Doors open' });
    const request = await backend.insert('pulse_requests', {
      event_id: event,
      user_id: coach.id,
      content: 'Amapiano',
    });
    const lift = await backend.insert('event_carpools', {
      event_id: event,
      driver_id: coach.id,
      seats_available: 3,
      departure_area: 'Umlazi',
    });
    const poll = { event_id: event, question: 'Encore?', options: ['Yes', 'No'] };
    const slot = await backend.insert('event_polls', {
      ...poll,
      options: '["Yes", "No"]',
      author_id: coach.id,
    });
    const playlist = await backend.insert('event_playlists', { event_id: event });
    // Pairs each table with a row that the kid might insert for this event. A new table for event
    // activity should be added here, so that the age limit is checked for it too.
    const attempts: [string, object][] = [
      ['event_vibes', mine],
      ['event_reactions', { ...mine, reaction_key: 'fire' }],
      ['event_waitlist', mine],
      ['live_checkins', mine],
      ['event_crowd_votes', { ...mine, level: 1 }],
      ['event_ratings', { ...mine, rating: 5 }],
      ['echoes', { ...mine, body: 'Hi' }],
      ['echo_likes', { echo_id: echo, user_id: kid.id }],
      ['pulse_requests', { ...mine, content: 'Gqom' }],
      ['pulse_votes', { request_id: request, user_id: kid.id }],
      ['event_gallery', { ...mine, url: kid.file('a.jpg') }],
      ['event_chat_messages', { ...mine, message: 'Hi' }],
      ['event_moments', { ...mine, media_url: kid.file('a.jpg') }],
      [
        'event_carpools',
        { event_id: event, driver_id: kid.id, seats_available: 3, departure_area: 'Umlazi' },
      ],
      ['event_carpool_requests', { event_id: event, carpool_id: lift, rider_id: kid.id }],
      ['event_polls', { ...poll, author_id: kid.id }],
      ['event_playlist_tracks', { playlist_id: playlist, track_id: '1', title: 'Gqom', added_by: kid.id }],
    ];
    // Comparing the table name along with the error shows which table let the row through. The kid
    // has a birthday but is 15, so only the shared part of the message is expected.
    for (const [table, row] of attempts)
      expect([table, await refusalOf(kid.client.from(table).insert(row))]).toEqual([
        table,
        expect.stringContaining(birthdayError),
      ]);
    const vote = { p_poll_id: slot, p_votes: { Yes: [kid.id] } };
    expect(await refusalOf(kid.client.rpc('cast_poll_vote', vote))).toContain(birthdayError);
    // This function answers with false instead of an error, so it can be asked before a message is
    // written.
    expect((await kid.client.rpc('can_send_chat', { p_user_id: kid.id, p_event_id: event })).data).toBe(
      false,
    );

    // The host can post, although their birthday is missing too.
    expect(
      await refusalOf(
        coach.client.from('echoes').insert({ event_id: event, user_id: coach.id, body: 'Welcome' }),
      ),
    ).toBeUndefined();
  });
});
