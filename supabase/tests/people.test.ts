/*
 * Checks the rules that a running backend applies to people's data: who may read, find, follow,
 * block, invite or rename whom, and what remains after hiding or leaving. Tests act through the
 * clients of users and guests, which are subject to permissions, and use direct SQL to prepare
 * states and to read what was really stored. One backend and three users are created before the
 * first test and shared from then on, so tests that alter a shared user often put the settings
 * back. The database isn't reset between tests, and a few of them build on values or counts left
 * by earlier ones, so their order matters.
 */
import { startBackend, type TestBackend } from '../../server/testing';

/**
 * Derived from the backend's own helper, so the type follows whatever that helper resolves to. The
 * tests rely on two members, the user's id and a client that is signed in as that user.
 */
type Person = Awaited<ReturnType<TestBackend['person']>>;

let backend: TestBackend;
let ada: Person;
let ben: Person;
let admin: Person;

/**
 * The shared backend is read when this is called, not when it is defined, so it may stand above
 * the setup that assigns it. The second argument is the user's sign-up data, which the database
 * uses to fill the new profile.
 */
const person = (name: string, data = {}) => backend.person(name, data);
/**
 * Reads through SQL, because clients are refused many of these columns, and even the owner can't
 * select the whole row from the table. It takes anything with an id, and the result is undefined
 * if the row doesn't exist.
 */
const profile = async ({ id }: { id: string }) =>
  (await backend.sql('select * from profiles where id = $1', [id]))[0];
/**
 * Asks for the id alone in return, since a response with all columns would need read permission
 * that clients don't have. A refusal arrives as the error in the result and isn't thrown, so a
 * test that ignores the result also ignores a failed write and has to check the stored row
 * instead.
 */
const change = (who: Person, values: Record<string, unknown>) =>
  who.client.from('profiles').update(values).eq('id', who.id).select('id');
/**
 * Returns a request that hasn't been sent yet: the Supabase client sends it once it is awaited or
 * handed to Promise.all. A call without either would block nobody.
 */
const block = (who: Person, whom: Person) =>
  who.client.from('user_blocks').insert({ blocker_id: who.id, blocked_id: whom.id });
/** A birth date whose anniversary is today, in South African time. */
const BORN_TODAY = `1996-${new Date(Date.now() + 7_200_000).toISOString().slice(5, 10)}`;
/**
 * The acting user is passed explicitly and must be the one who is signed in. Sending another
 * user's id is refused, which the test of acting in another user's name covers with this same
 * function.
 */
const follow = (who: Person, whom: Person) =>
  who.client.rpc('follow_user', { p_follower_id: who.id, p_following_id: whom.id });
/**
 * Inserts by SQL, so no client permission is involved, and dates the event with the database's own
 * idea of today instead of the test machine's. Every event made here has the same venue name, so a
 * test that distinguishes venues inserts its own.
 */
const addEvent = async (author: Person, title = 'Jazz night') =>
  (
    await backend.sql(
      `insert into events (author_id, title, event_date, venue_name) values ($1, $2, app.today(), 'Hall') returning id`,
      [author.id, title],
    )
  )[0].id as string;

beforeAll(async () => {
  backend = await startBackend();
  [ada, ben, admin] = await Promise.all([person('ada'), person('ben'), person('admin')]);
  // The role has to be set by SQL, because clients can't change it: the attempts further down to
  // write a role leave the row as it was.
  await backend.sql(`update profiles set role = 'admin' where id = $1`, [admin.id]);
}, 60_000);
// If starting the backend failed, the variable is still undefined. The optional call then keeps a
// second error from hiding the first one.
afterAll(() => backend?.stop());

describe('profiles', () => {
  // Each string is a complete column list for one request. One forbidden column is enough to
  // refuse the whole request, as in the pair of id and email, where the id alone would be
  // readable.
  test.each([
    '*',
    'id, email',
    'birth_date',
    'lat',
    'push_token',
    'role',
    'deleted_at',
    'emergency_contacts',
    'identity_mode',
  ])('nobody can read %s, not even the owner', async (columns) => {
    // The owner is tried too, because the permission belongs to the column and not to the row.
    // Owners get their private values from a function instead.
    for (const client of [backend.guest(), ben.client, ada.client]) {
      const { data, error } = await client.from('profiles').select(columns).eq('id', ada.id);
      // Data and message are compared together, so a response that contains an error but also
      // leaks rows would fail as well.
      expect([data, error?.message]).toEqual([null, expect.stringContaining('permission denied')]);
    }
  });

  test('guests can read the fields of event cards, but not the presence', async () => {
    await change(ben, { city: 'Durban', bio: 'Loves jazz', interests: ['jazz'], gender: 'male' });
    await backend.sql(`update profiles set is_online = true, last_active_at = now() where id = $1`, [ben.id]);
    const guest = backend.guest();
    const card = 'id, username, display_name, avatar_url, is_verified, vibe_score';
    expect((await guest.from('profiles').select(card).eq('id', ben.id)).data).toHaveLength(1);
    // There is no filter on a user here: the column itself is forbidden, so the request must fail
    // whichever rows it would return.
    for (const column of ['is_online', 'city', 'gender', 'interests', 'bio', 'created_at'])
      expect((await guest.from('profiles').select(column)).error?.message).toContain('permission denied');
    // Throwing on errors matters for the checks that expect an empty list, since a failed request
    // would otherwise be hard to tell from a search without results. The extra arguments come last
    // and can replace the query, so passing p_query 'jazz' searches for the bio and interests
    // instead of the name.
    const find = async (client: Person['client'], more = {}) =>
      (await client.rpc('search_people', { p_query: 'ben', ...more }).throwOnError()).data;
    expect(await find(ada.client)).toMatchObject([{ is_online: true, city: 'Durban', gender: 'male' }]);
    expect(await find(guest)).toMatchObject([
      { id: ben.id, username: 'ben', is_online: false, last_seen: null, city: null, gender: null, bio: null },
    ]);
    // Search filters don't reveal the hidden fields either: a blocked user could sign out and try them.
    for (const more of [{ p_mode: 'online' }, { p_city: 'Durban' }, { p_query: 'jazz' }])
      expect(await find(guest, more)).toEqual([]);
    const shown = async (client: Person['client']) =>
      (await client.rpc('shown_profile', { p_user_id: ben.id }).throwOnError()).data[0].is_online;
    expect([await shown(ada.client), await shown(guest)]).toEqual([true, false]);
    // Ben is shared by the whole file, so the searchable details are cleared again. Otherwise
    // later searches could find him by them.
    await change(ben, { city: null, bio: null, interests: [], gender: null });
  });

  // Filtering and sorting by a column need the same permission as reading it. Without that, a
  // request for harmless ids could reveal the hidden value by which rows come back or in which
  // order. The first three requests are made by a signed-in user, the last two by a guest.
  test('hides identity mode from all users and last activity from guests', async () => {
    const asked = [
      await ben.client.from('profiles').select('id').eq('identity_mode', 'ghost'),
      await ben.client.from('profiles').select('id').order('identity_mode'),
      await ben.client.from('profiles').select('id').eq('is_discoverable', false),
      await backend.guest().from('profiles').select('last_seen'),
      await backend.guest().from('profiles').select('id').gt('last_seen', '2020-01-01'),
    ];
    for (const { data, error } of asked)
      expect([data, error?.message]).toEqual([null, expect.stringContaining('permission denied')]);
  });

  // The columns are the label, the settings, the username, the expected pair of username and bio,
  // and whether a search by the username finds the profile. A ghost is shown under an alias of two
  // capitalised words and without a bio; a celebrity isn't returned at all, which is why undefined
  // is expected there.
  test.each([
    ['public', {}, 'shown', ['shown', 'her words'], true],
    [
      'ghost',
      { identity_mode: 'ghost' },
      'veiled',
      [expect.stringMatching(/^([A-Z][a-z]+){2}$/), null],
      false,
    ],
    ['celebrity', { identity_mode: 'celebrity' }, 'gone_star', undefined, false],
  ])('shows a profile in mode %s according to its settings', async (_, mode, name, expected, isFound) => {
    const owner = await person(name);
    await change(owner, { ...mode, bio: 'her words', last_seen: new Date().toISOString() });
    const read = async (client: Person['client'], by: object) =>
      (await client.rpc('shown_profile', by)).data![0];
    for (const client of [ben.client, backend.guest()]) {
      const found = await read(client, { p_user_id: owner.id });
      // Without a row, the expression yields undefined instead of failing on a missing field,
      // which is exactly what the celebrity case expects.
      expect(found && [found.username, found.bio]).toEqual(expected);
      // Asks with the username in capitals, so the public case also proves that case is ignored:
      // SHOWN has to find the user called shown. For the ghost, a hit would connect the alias with
      // the real username.
      expect(!!(await read(client, { p_username: name.toUpperCase() }))).toBe(isFound);
    }
    // The fallback treats a missing profile like an empty field, so one assertion fits all three
    // modes. A guest must not learn the time in any of them, although the owner has just sent one.
    expect((await read(backend.guest(), { p_user_id: owner.id }))?.last_seen ?? null).toBeNull();
  });

  test('only the owner can read the complete row', async () => {
    // This birth date stays on the shared user. The test of the minimum age later expects the year
    // 1999 to have survived a refused change.
    await change(ada, { email: 'ada@home.example', birth_date: '1999-04-02' });
    const own = await ada.client.rpc('my_profile').select('id, email, birth_date').maybeSingle();
    expect(own.data).toEqual({ id: ada.id, email: 'ada@home.example', birth_date: '1999-04-02' });
    // A guest gets an empty list here and no error, so callers have to handle the absence of a
    // row.
    expect((await backend.guest().rpc('my_profile')).data).toEqual([]);
  });

  // Values for columns that only the server may set. They are used both for updates and for a
  // fresh insert, and differ from what a new profile normally contains, so a value that slips
  // through shows up when the rows are compared. For example, email_confirmed is false here while
  // sign-up stores true.
  const loot = {
    role: 'admin',
    is_verified: true,
    vibe_score: 9000,
    social_integrity_score: 100,
    followers_count: 5000,
    email_confirmed: false,
    xp: 9000,
    current_streak: 99,
    last_active: '2020-01-01',
    badges: ['loyal_raroz'],
    vibe_coins: 9000,
    reputation_status: 'Neighborhood Legend',
    wallet_balance: 9000,
    last_mint_at: '2020-01-01T00:00:00Z',
    base_trust_index: 100,
    referral_code: 'FREE',
    referral_count: 50,
    terms_version: '2001-01',
    terms_accepted_at: '2001-01-01T00:00:00Z',
    created_at: '2001-01-01T00:00:00Z',
  };
  // Both ways of writing receive the forbidden values together with a permitted bio. The changed
  // bio proves that the request was carried out and not simply dropped, so the forbidden fields
  // must have been ignored one by one.
  test.each([
    ['a plain update', (who: Person, bio: string) => change(who, { ...loot, bio })],
    [
      'update_profile',
      (who: Person, bio: string) =>
        who.client.rpc('update_profile', { p_user_id: who.id, p_updates: { ...loot, bio } }),
    ],
  ])("%s can't change status, money or rights", async (way, write) => {
    const before = await profile(ada);
    expect((await write(ada, way)).error).toBeNull();
    // Compares the complete row and not just the listed fields, so side effects on other columns
    // fail too. The bio is set to the name of the write method, which makes it differ between the
    // two runs.
    expect(await profile(ada)).toEqual({ ...before, bio: way });
  });

  test('a profile inserted by a client starts with default values', async () => {
    const cas = await person('cas');
    const start = await profile(cas);
    // Removes the profile but keeps the account, so the client can still sign its requests and
    // insert its own row. This is the other way a profile can come into being, and it must not
    // accept more than sign-up does.
    await backend.sql('delete from profiles where id = $1', [cas.id]);
    const { error } = await cas.client
      .from('profiles')
      .insert({ id: cas.id, username: 'cas', birth_year: 1990, ...loot });
    expect(error).toBeNull();
    // The two timestamps are taken out because the second row is created later than the first.
    // Everything else has to equal the profile made at sign-up, except email_confirmed, which is
    // expected to be false after an insert by the client.
    const { created_at, updated_at, ...same } = start;
    expect(await profile(cas)).toMatchObject({ ...same, email_confirmed: false });
  });

  test('creates the profile from valid sign-up data and ignores the rest', async () => {
    // The username is already taken when case is ignored, yet sign-up must not fail because of it.
    // The profile gets a substitute built from the first eight characters of the id: an id
    // starting with 5d0f6c1e gives raroz_5d0f6c1e and the referral code 5D0F6C1E. The role and
    // score sent along are dropped, while city and interests are accepted.
    const dup = await person('twin', {
      username: 'ADA',
      role: 'admin',
      vibe_score: 900,
      city: 'Durban',
      interests: ['music'],
    });
    expect(await profile(dup)).toMatchObject({
      username: `raroz_${dup.id.slice(0, 8)}`,
      role: null,
      vibe_score: '0.00000000',
      city: 'Durban',
      interests: ['music'],
      last_seen: null,
      email_confirmed: true,
      referral_code: dup.id.slice(0, 8).toUpperCase(),
    });
    // An unreadable birth date is ignored, and the account is created without it. A valid date
    // that makes the user too young is treated differently and refuses the sign-up.
    expect(await profile(await person('odd', { birth_date: 'soon' }))).toMatchObject({ username: 'odd' });
  });

  test('rejects users under 13 at sign-up and later', async () => {
    // The first of January twelve years ago gives an age of exactly twelve throughout the current
    // year. In 2030, for instance, 2018-01-01 is still too young on the last day of December, so
    // the result doesn't depend on when the test runs.
    const young = `${new Date().getFullYear() - 12}-01-01`;
    const { data, error } = await backend.guest().auth.signUp({
      email: 'kid@example.com',
      password: 'long enough',
      options: { data: { username: 'kid', birth_date: young } },
    });
    expect([data.user, !!error]).toEqual([null, true]);
    // An error in the response isn't enough: the account itself must not remain, or the address
    // would be occupied by a user without a profile.
    expect(await backend.sql(`select id from auth.users where email = 'kid@example.com'`)).toEqual([]);
    expect((await change(ada, { birth_date: young })).error?.message).toContain('You must be 13 or older');
    // The refused change must leave the date from the earlier test in place. Running this test
    // alone would therefore fail here.
    expect((await profile(ada)).birth_date.getFullYear()).toBe(1999);
  });

  // The function only answers and creates nothing, which the last check confirms by looking for
  // both names. A taken username isn't reported as an error, in line with sign-up, which replaces
  // such a name instead of refusing it.
  test("check_sign_up returns the database's errors before the account is created", async () => {
    const ask = async (p_data: object) => (await backend.guest().rpc('check_sign_up', { p_data })).error;
    const young = `${new Date().getFullYear() - 12}-01-01`;
    expect((await ask({ username: 'kid', birth_date: young }))?.message).toContain('You must be 13 or older');
    expect(await ask({ username: 'grown', birth_date: '1990-01-01' })).toBeNull();
    expect(await ask({ username: 'ada' })).toBeNull();
    expect(await backend.sql(`select from profiles where username in ('kid', 'grown')`)).toEqual([]);
  });

  test('a heartbeat changes the profile only when the user comes online', async () => {
    const cleo = await person('cleo');
    // The system column xmin holds the id of the transaction that wrote the current version of a
    // row. If it is unchanged, nothing was written, not even the same values again, and that is
    // what a frequent heartbeat has to avoid.
    const version = async () =>
      (await backend.sql('select xmin::text as version from profiles where id = $1', [cleo.id]))[0].version;
    // Returns the number of different row versions seen after the change and after each of two
    // heartbeats. A result of 2 means that the first heartbeat wrote the row and the second
    // didn't; 1 means that neither did.
    const versions = async (values: Record<string, unknown>) => {
      await change(cleo, values);
      const seen = [await version()];
      for (let i = 0; i < 2; i++) {
        expect((await cleo.client.rpc('stay_online')).error).toBeNull();
        seen.push(await version());
      }
      return new Set(seen).size;
    };
    expect(await versions({ is_online: false })).toBe(2);
    expect((await profile(cleo)).is_online).toBe(true);
    // Users who hide their online status, and celebrities, stay offline in the stored row. Their
    // heartbeats succeed but must not write to the profile, so the version remains the same three
    // times.
    expect(await versions({ show_online: false })).toBe(1);
    expect(await versions({ show_online: true, identity_mode: 'celebrity' })).toBe(1);
    expect((await profile(cleo)).is_online).toBe(false);
  });

  test('usernames are unique ignoring case, and wildcards are literal', async () => {
    // Ben tries to take Ada's name in another spelling and gets 23505, the PostgreSQL code for a
    // violated unique rule. The name with a space fails earlier, as invalid input.
    const rename = (name: string) =>
      ben.client.rpc('update_username', { p_user_id: ben.id, p_username: name });
    expect((await rename('Ada')).error?.code).toBe('23505');
    expect((await rename('no spaces')).error?.message).toContain('invalid input');
    const taken = async (name: string) =>
      (await backend.guest().rpc('username_taken', { p_username: name })).data;
    // An underscore stands for any one character in a LIKE pattern. If the name were used as a
    // pattern, a_a would match ada and be reported as taken, so the second answer has to be false.
    expect([await taken('ADA'), await taken('a_a'), await taken('free')]).toEqual([true, false, false]);
  });

  test('stores the presence only while it may be shown', async () => {
    const now = new Date().toISOString();
    // Sends the given settings together with a claim to be online, and returns whether the user is
    // stored as online and whether a position is stored. The calls build on each other: the
    // position is sent once, and later calls show whether it survives the next setting. The time
    // of last activity must stay empty in every case, although it is sent each time.
    const stored = async (values: Record<string, unknown>) => {
      const row = { ...values, is_online: true, last_seen: now };
      expect((await change(ben, row)).error).toBeNull();
      const { is_online, last_seen, lat } = await profile(ben);
      expect(last_seen).toBeNull();
      return [is_online, lat !== null];
    };
    const position = { lat: -26.2, lon: 28 };
    expect(await stored(position)).toEqual([true, true]);
    // Hiding the online status removes the presence but keeps the position, so the two are decided
    // separately.
    expect(await stored({ show_online: false })).toEqual([false, true]);
    const celebrity = { show_online: true, identity_mode: 'celebrity', is_beacon_active: true };
    expect(await stored(celebrity)).toEqual([true, true]);
    // A celebrity is present only while the beacon is lit. With an end date in the past, the
    // beacon counts as off although its flag is still true, and both the presence and the position
    // must go.
    expect(await stored({ beacon_expires_at: '2020-01-01' })).toEqual([false, false]);
    expect((await profile(ben)).last_active_at).not.toBeNull();
    // Returns the shared user to a public profile without a beacon, because later tests expect to
    // find him under ordinary settings.
    await change(ben, { show_online: true, is_online: false, last_seen: now });
    await change(ben, { identity_mode: 'public', is_beacon_active: false, beacon_expires_at: null });
  });

  test.each([-150, 0, 20])(
    "corrects a beacon's duration if the phone's clock is %i minutes ahead",
    async (minutesAhead) => {
      // Produces a time as the phone would report it, with the clock's error included. With a
      // clock 150 minutes slow, updated_at lies 150 minutes in the past and the end of a one-hour
      // beacon 90 minutes in the past, so storing it unchanged would end the beacon at once. The
      // difference between the two values is still 60 minutes, and that is the part the server can
      // use.
      const byPhone = (minutes: number) =>
        new Date(Date.now() + (minutesAhead + minutes) * 60_000).toISOString();
      const lit = { is_beacon_active: true, beacon_expires_at: byPhone(60), updated_at: byPhone(0) };
      expect((await change(ben, lit)).error).toBeNull();
      const { beacon_expires_at } = await profile(ben);
      // Measures against the real clock and rounds to minutes, which absorbs the short time that
      // the request takes. All three clocks must give 60.
      expect(Math.round((beacon_expires_at.getTime() - Date.now()) / 60_000)).toBe(60);
      await change(ben, { is_beacon_active: false, beacon_expires_at: null });
    },
  );

  test('requires visible characters in names and trims texts', async () => {
    const gap = await person('gap');
    // Line breaks in a name become a single space, because a name is one line. A bio may have
    // several lines, but the ninety blank ones between First and Last shrink to one, and those at
    // the end are removed.
    await change(gap, { display_name: ' Gap\n\nyear ', bio: `First.\n${' \n'.repeat(90)}Last.\nEnd\n\n` });
    expect(await profile(gap)).toMatchObject({ display_name: 'Gap year', bio: 'First.\n\nLast.\nEnd' });
    // A text of nothing but line breaks isn't quietly trimmed to an empty bio when it is this
    // long: it is refused with the message about the length.
    expect((await change(gap, { bio: '\n'.repeat(5000) })).error?.message).toContain('at most 200 letters');
    // A name without visible characters is stored as null and not as an empty text, so one check
    // for null covers both missing and blank names.
    await change(gap, { display_name: '  ' });
    expect(await profile(gap)).toMatchObject({ display_name: null });
  });

  test('moves a push token to the next account on the same phone', async () => {
    const token = 'ExponentPushToken[phone-1]';
    await change(ada, { push_token: token });
    await change(ben, { push_token: token });
    // A token belongs to at most one profile, so the later account takes it from the earlier one.
    // Otherwise the phone would go on receiving messages for the account that was used on it
    // before.
    expect([(await profile(ada)).push_token, (await profile(ben)).push_token]).toEqual([null, token]);
    // One invalid push token makes the push service refuse the whole batch.
    for (const push_token of ['phone', 'ExponentPushToken[]', `${token} `])
      expect((await change(ada, { push_token })).error?.message).toContain('no address of a phone');
    // Another member can't delete the token, but the phone itself can after signing out.
    await ada.client.rpc('drop_push_token', { p_token: token });
    // A guest has no identity, so knowing the exact token is the only proof that the call comes
    // from the phone. A different token therefore must leave Ben's untouched, and the right one
    // removes it.
    await backend.guest().rpc('drop_push_token', { p_token: 'phone-2' });
    expect((await profile(ben)).push_token).toBe(token);
    await backend.guest().rpc('drop_push_token', { p_token: token });
    expect((await profile(ben)).push_token).toBeNull();
  });

  test('a profile suspended by an admin stays suspended', async () => {
    const rude = await person('rude');
    await backend.sql('select app.remove_person($1)', [rude.id]);
    // Both ways of writing a profile are tried, and neither result is inspected. What counts is
    // that Ada still can't see the profile until the suspension is lifted by SQL.
    await change(rude, { deleted_at: null });
    await rude.client.rpc('update_profile', { p_user_id: rude.id, p_updates: { deleted_at: null } });
    const seen = async () => (await ada.client.from('profiles').select('id').eq('id', rude.id)).data;
    expect(await seen()).toEqual([]);
    await backend.sql('select app.restore_person($1)', [rude.id]);
    expect(await seen()).toHaveLength(1);
  });
});

/** Calls of every function that takes an acting user, sent by Ben with Ada's id. */
const inNameOf = (id: string, otherId: string): [string, Record<string, unknown>][] => [
  ['update_profile', { p_user_id: id, p_updates: { bio: 'stolen' } }],
  ['create_user_profile', { p_payload: { id, username: 'stolen' } }],
  ['update_username', { p_user_id: id, p_username: 'stolen' }],
  ['suggested_follows', { p_user: id }],
  ['follow_user', { p_follower_id: id, p_following_id: otherId }],
  ['unfollow_user', { p_follower_id: id, p_following_id: otherId }],
  ['count_path_crossings', { p_user_a: id, p_user_b: admin.id }],
  ['get_crossed_paths', { p_user_id: id }],
  ['send_path_star', { p_from: id, p_to: otherId }],
  ['drop_path_trace', { p_user_id: id, p_lat: 1, p_lon: 1 }],
  ['submit_report', { p_reporter_id: id, p_target_id: otherId, p_target_type: 'user', p_reason: 'spam' }],
  ['erase_account', { p_user_id: id }],
  ['request_deletion', { p_user_id: id }],
  ['keep_account', { p_user_id: id }],
  ['run_jobs', {}],
  ['catch_up', {}],
  ['tell_news', {}],
  ['get_moderation_queue', {}],
  ['moderate_content', { p_type: 'user', p_id: id, p_action: 'remove' }],
];

// Runs every listed call with Ada's id, once signed in as Ben and once as a guest. Each must fail
// with 42501, the PostgreSQL code for insufficient privilege, and not with some other error that
// would merely stop this particular call. The list also includes jobs and moderation calls, which
// ordinary users may not run at all.
test("no function acts in another user's name", async () => {
  const before = await profile(ada);
  for (const [name, args] of inNameOf(ada.id, ben.id)) {
    for (const client of [ben.client, backend.guest()]) {
      const { error } = await client.rpc(name, args);
      // The function's name is part of both arrays so that a failing comparison shows which call
      // was accepted.
      expect([name, error?.code]).toEqual([name, '42501']);
    }
  }
  expect(await profile(ada)).toEqual(before);
});

test("users can't write rows of other users", async () => {
  const cas = await person('carla');
  // Gives Ada rows of her own in several tables first. Without them, Ben's updates and deletions
  // would have nothing to hit, and an unchanged table would prove nothing.
  await follow(ada, cas);
  await ada.client.from('muted_users').insert({ user_id: ada.id, muted_id: cas.id });
  await ada.client.from('path_traces').insert({ user_id: ada.id, lat: 1, lon: 1 });
  await ada.client.from('user_deep_profile').upsert({ user_id: ada.id, social_mode: 'solo' });
  await block(ada, admin);
  // Each entry holds the table, the column that names the owner, and a row that claims to be
  // Ada's. Profiles appear more than once so that different groups of private columns are tried in
  // separate requests.
  const mine: [string, string, Record<string, unknown>][] = [
    ['follows', 'follower_id', { follower_id: ada.id, following_id: ben.id }],
    ['user_blocks', 'blocker_id', { blocker_id: ada.id, blocked_id: ben.id }],
    ['muted_users', 'user_id', { user_id: ada.id, muted_id: ben.id }],
    ['path_traces', 'user_id', { user_id: ada.id, lat: 2, lon: 2 }],
    ['path_stars', 'from_user_id', { from_user_id: ada.id, to_user_id: ben.id }],
    ['user_deep_profile', 'user_id', { user_id: ada.id, social_mode: 'crowd' }],
    ['crews', 'owner_id', { owner_id: ada.id, name: 'Taken' }],
    ['user_paths', 'user_id', { user_id: ada.id, origin_lat: 1, origin_lon: 1, dest_lat: 1, dest_lon: 1 }],
    ['profiles', 'id', { id: ada.id, username: 'taken' }],
    [
      'profiles',
      'id',
      { id: ada.id, emergency_contacts: [], birth_date: '1980-01-01', push_token: 'ExponentPushToken[mine]' },
    ],
    ['profiles', 'id', { id: ada.id, community_tags: ['blind'], before_panic: null }],
  ];
  for (const [table, owner, row] of mine) {
    // Table and column names can't be sent as query parameters, so they are inserted into the
    // text; they come from the constant list above. Sorting by the first column makes the two
    // readings comparable.
    const rows = () => backend.sql(`select * from ${table} where ${owner} = $1 order by 1`, [ada.id]);
    const before = await rows();
    const added = await ben.client.from(table).insert(row);
    // For rows that exist already, such as Ada's profile, the refusal must be about permission and
    // not about a duplicate key. A duplicate error would mean that the permission check was
    // passed.
    expect([table, added.error?.code]).toEqual([table, '42501']);
    // Row security can skip rows that a user may not touch without reporting an error, so these
    // two results say little. The comparison of the stored rows afterwards is the actual check.
    await ben.client.from(table).update(row).eq(owner, ada.id);
    await ben.client.from(table).delete().eq(owner, ada.id);
    expect(await rows()).toEqual(before);
  }
  // Lifts the block on the shared admin, which was needed only as an example row in this test.
  await ada.client.from('user_blocks').delete().eq('blocked_id', admin.id);
});

describe('blocks', () => {
  test('work in both directions and stay secret from the blocked user', async () => {
    const [kim, lee] = await Promise.all(
      ['kim', 'lee'].map((name) => person(name, { birth_date: BORN_TODAY })),
    );
    // Both users have a birthday today, the same position and are online, so that each of the four
    // ways of finding people has a reason to return them before the block.
    const place = { lat: -33.9, lon: 18.4, is_online: true };
    await Promise.all([change(kim, place), change(lee, place)]);
    const finds = async (who: Person, whom: Person) => {
      const responses = await Promise.all([
        who.client.rpc('search_people', { p_query: whom === kim ? 'kim' : 'lee' }),
        who.client.rpc('get_safe_nearby_ravazu', { u_lat: -33.9, u_lon: 18.4, radius_km: 5 }),
        who.client.rpc('suggested_follows', { p_user: who.id, p_limit: 100 }),
        who.client.rpc('birthdays_on'),
      ]);
      // A failed request has no data, which would look like a user who isn't found. Checking the
      // errors first ensures that the later results of false really come from the block.
      expect(responses.map((response) => response.error)).toEqual([null, null, null, null]);
      return responses.map((response) => JSON.stringify(response.data).includes(whom.id));
    };
    // Four ways of finding someone in two directions give eight answers. The same calls are
    // repeated after the block and must then all be false.
    expect([await finds(kim, lee), await finds(lee, kim)].flat()).toEqual(Array(8).fill(true));
    await Promise.all([follow(kim, lee), follow(lee, kim)]);
    expect((await profile(kim)).followers_count).toBe(1);
    await addEvent(kim);
    const readActivity = async () => (await lee.client.from('activity_feed').select('action_type')).data;
    expect(await readActivity()).toEqual([{ action_type: 'new_event' }]);

    // Returns a list instead of a single value, so that three situations can be told apart: online
    // gives [true], shown without presence gives [false], and a profile that isn't returned at all
    // gives an empty list.
    const sees = async (who: Person, whom: Person) =>
      (await who.client.rpc('shown_profile', { p_user_id: whom.id })).data?.map(
        ({ is_online }: { is_online: boolean }) => is_online,
      );
    expect([await sees(kim, lee), await sees(lee, kim)]).toEqual([[true], [true]]);
    expect((await block(kim, lee)).error).toBeNull();
    // After blocking Lee, Kim can still open the profile to unblock him, but doesn't see his online status.
    expect([await sees(kim, lee), await sees(lee, kim)]).toEqual([[false], []]);
    // Lee can't read the row that blocks him. His other signs are an empty feed and lost follows,
    // and the counts of both users fall to zero because the block ends the follows in both
    // directions.
    expect((await lee.client.from('user_blocks').select('id')).data).toEqual([]);
    expect(await readActivity()).toEqual([]);
    expect([(await profile(kim)).followers_count, (await profile(lee)).followers_count]).toEqual([0, 0]);
    expect([await finds(kim, lee), await finds(lee, kim)].flat()).toEqual(Array(8).fill(false));
    // The blocker is refused in the same words as the blocked user. The message therefore doesn't
    // tell either of them who blocked whom.
    for (const [user, otherUser] of [
      [kim, lee],
      [lee, kim],
    ]) {
      const refused = [
        await follow(user, otherUser),
        await user.client.from('path_stars').insert({ from_user_id: user.id, to_user_id: otherUser.id }),
      ];
      for (const { error } of refused)
        expect(error?.message).toBe('permission denied: not possible with this person');
    }
    expect(await backend.sql('select from follows where follower_id in ($1, $2)', [kim.id, lee.id])).toEqual(
      [],
    );
  });
});

test('a ghost appears offline under their name until leaving ghost mode', async () => {
  const [shade, friend] = [await person('shade'), await person('friendly')];
  // They follow each other, which lets the friend go on reading the profile while it is a ghost.
  // The message creates the conversation that is the second place where presence is shown.
  await Promise.all([follow(shade, friend), follow(friend, shade)]);
  await shade.client.from('messages').insert({ sender_id: shade.id, recipient_id: friend.id, body: 'Hi' });
  // Reads the presence from the profile and from the conversation in one list, because the two
  // must agree. If only one of them hid the ghost, the other would give the presence away.
  const seen = async () => {
    const row = await friend.client
      .from('profiles')
      .select('is_online, last_seen')
      .eq('id', shade.id)
      .single()
      .throwOnError();
    const [chat] = (await friend.client.rpc('get_conversations')).data;
    return [row.data.is_online, row.data.last_seen, chat.partner.is_online, chat.partner.last_seen];
  };
  await shade.client.rpc('stay_online');
  expect(await seen()).toEqual([true, null, true, null]);
  await change(shade, { identity_mode: 'ghost' });
  await shade.client.rpc('stay_online');
  await change(shade, { is_online: false, last_seen: new Date().toISOString() });
  expect(await seen()).toEqual([false, null, false, null]);
  // Ghost mode must not alter the user's own choice to show the online status. It is only
  // overridden, so it applies again once the mode ends.
  expect(await profile(shade)).toMatchObject({ show_online: true });
  await change(shade, { identity_mode: 'public' });
  // No new heartbeat is sent after leaving ghost mode, yet the friend sees the user online at
  // once.
  expect(await seen()).toEqual([true, null, true, null]);
});

test('realtime sends presence to permitted users only, without activity', async () => {
  const [open, hiding, stranger] = [await person('openly'), await person('hider'), await person('listener')];
  const updated_at = new Date().toISOString();
  await change(hiding, { identity_mode: 'ghost', updated_at });
  await change(open, { bio: 'Out tonight', updated_at });
  // Both users send a heartbeat, so the hidden one really is active. The false value in the signal
  // is therefore due to the mode and not to missing activity.
  for (const who of [open, hiding]) await who.client.rpc('stay_online');
  const received = async (who: Person) =>
    (
      await who.client
        .from('profile_signals')
        .select('user_id, is_online')
        .in('user_id', [open.id, hiding.id])
    ).data;
  // A ghost looks the same as a user who hides their online status.
  const told = [
    { user_id: open.id, is_online: true },
    { user_id: hiding.id, is_online: false },
  ];
  // The order of the rows isn't part of the rule, hence the comparison that ignores it. The
  // stranger does receive a row for the hidden user, with the same content as for anyone who is
  // offline.
  expect(await received(stranger)).toEqual(expect.arrayContaining(told));
  expect((await backend.guest().from('profile_signals').select()).error).toBeTruthy();
  // Tables in this publication have their row changes passed on to subscribers. The profiles must
  // not be in it, as their rows hold much more than the presence; the small signal table takes
  // their place.
  expect(
    await backend.sql(
      `select from pg_publication_tables where pubname = 'supabase_realtime' and tablename = 'profiles'`,
    ),
  ).toEqual([]);
  const [before] = await backend.sql('select * from profile_signals where user_id = $1', [open.id]);
  await backend.sql('update profiles set xp = xp + 5, vibe_score = vibe_score + 1 where id = $1', [open.id]);
  // Points and scores change when a user is active. If such an update touched the signal row,
  // listeners would learn about the activity, so the entire row must be identical to the one read
  // before.
  expect(await backend.sql('select * from profile_signals where user_id = $1', [open.id])).toEqual([before]);
  await backend.sql('delete from auth.users where id = $1', [hiding.id]);
});

test("hidden users can't be found, and their Touch Downs are only counted", async () => {
  const [me, helper] = [await person('seeker'), await person('helper')];
  const event = await addEvent(ada);
  // An earlier visit gives access to the list of attendees.
  const checked_in_at = new Date(Date.now() - 7 * 3_600_000);
  await backend.insert('live_checkins', { event_id: event, user_id: me.id, checked_in_at });
  // Each entry gives a name, the settings, and whether the person may be found. A celebrity with a
  // lit beacon can be found, while one whose beacon has run out counts as hidden again. The last
  // person has default settings and is hidden by asking for deletion in the loop.
  const modes: [string, Record<string, unknown>, boolean][] = [
    ['open_person', {}, true],
    ['ghost_person', { identity_mode: 'ghost' }, false],
    ['star_person', { identity_mode: 'celebrity' }, false],
    ['beacon_person', { identity_mode: 'celebrity', is_beacon_active: true }, true],
    [
      'late_person',
      { identity_mode: 'celebrity', is_beacon_active: true, beacon_expires_at: '2020-01-01' },
      false,
    ],
    ['left_person', {}, false],
  ];
  // Each person checks in while still public and hides afterwards. This way the test covers
  // check-ins that already exist when the mode changes, which must then vanish from the list of
  // attendees too.
  for (const [name, mode, shown] of modes) {
    const they = await person(name, { birth_date: BORN_TODAY });
    await they.client.from('live_checkins').insert({ event_id: event, user_id: they.id });
    await change(they, mode);
    await follow(me, they);
    if (name === 'left_person') await they.client.rpc('request_deletion', { p_user_id: they.id });
    // Hidden users have no stored position. Even with one, they must not be found.
    await backend.sql('alter table profiles disable trigger t70_check_profile');
    await backend.sql('update profiles set lat = 1, lon = 1, last_active_at = now() where id = $1', [
      they.id,
    ]);
    // The trigger was turned off for the entire table, not just for this update. Left off, it
    // would no longer check the profiles written by the tests that follow.
    await backend.sql('alter table profiles enable trigger t70_check_profile');
    // The suggestions are requested by the helper, who doesn't follow the person, while the other
    // calls come from the seeker, who does. All five answers have to agree with the expected
    // visibility.
    const responses = await Promise.all([
      me.client.rpc('search_people', { p_query: name }),
      me.client.rpc('get_safe_nearby_ravazu', { u_lat: 1, u_lon: 1, radius_km: 5 }),
      helper.client.rpc('suggested_follows', { p_user: helper.id, p_limit: 100 }),
      me.client.rpc('birthdays_on', { p_user_ids: [they.id] }),
      me.client.rpc('event_presence', { p_event_id: event }),
    ]);
    const found = responses.map((response) => JSON.stringify(response.data).includes(they.id));
    expect([name, ...found]).toEqual([name, ...Array(5).fill(shown)]);
  }
  const { data } = await me.client.rpc('search_people', { p_limit: 1000 });
  expect((data as Record<string, unknown>[]).filter((row) => row.identity_mode === 'ghost')).toEqual([]);
  // All six people from the list are counted, including the hidden ones, because a number doesn't
  // say who is there. The seeker's own visit seven hours ago isn't part of the count.
  expect((await backend.sql('select here_count from events where id = $1', [event]))[0].here_count).toBe(6);
});

test('finds users without a display name by their spoken username', async () => {
  const [me, ...friends] = await Promise.all(
    ['name_seeker', 'lindiwe.khoza', 'lindiwekhoza', 'lindiwe_b_khoza', 'anna.van_wyk'].map((name) =>
      person(name),
    ),
  );
  for (const { id } of friends) await backend.insert('follows', { follower_id: me.id, following_id: id });
  const crew = (await me.client.rpc('create_crew', { p_name: 'Friends' })).data.id;
  // The two searches differ in spacing on purpose, with a blank in front in one and a double blank
  // in the other. Both must find the username with a dot and the one without any separator, but
  // not the one with an extra b between the names.
  for (const response of [
    me.client.rpc('search_people', { p_query: ' Lindiwe Khoza' }),
    me.client.rpc('crew_candidates', { p_crew_id: crew, p_name: 'Lindiwe  Khoza' }),
  ])
    expect((await response).data?.map(({ username }: { username: string }) => username).sort()).toEqual([
      'lindiwe.khoza',
      'lindiwekhoza',
    ]);
  const { data } = await me.client.rpc('search_people', { p_query: 'Anna van Wyk' });
  expect(data).toMatchObject([{ username: 'anna.van_wyk' }]);
});

test('pages the user search and limits its depth', async () => {
  // Creates the accounts in a single statement, which is much faster than signing them up. There
  // are more than a thousand, so that the limit of the search is reached, and they stay in the
  // database for the tests that follow.
  await backend.sql(
    `with many as (
       insert into auth.users (id, email, raw_user_meta_data)
       select gen_random_uuid(), 'many' || n || '@example.com', '{"birth_year": 1990}'
       from generate_series(1, 1010) n returning id)
     select from many`,
  );
  const me = await person('leafing');
  const ids = async (p_offset: number, p_limit: number) =>
    ((await me.client.rpc('search_people', { p_offset, p_limit })).data ?? []).map(
      ({ id }: { id: string }) => id,
    );
  // Two pages of 30 must equal one page of 60. That holds only if the order is fully determined,
  // because equal ranks in changing order would repeat some users and skip others.
  const [first, second, both] = await Promise.all([ids(0, 30), ids(30, 30), ids(0, 60)]);
  expect([...first, ...second]).toEqual(both);
  // The search ends at the thousandth user. Starting at 990 leaves 1000 - 990 = 10 results however
  // many are requested, starting at 1000 leaves none, and a negative start is treated as the
  // beginning.
  expect([(await ids(990, 1000)).length, await ids(1000, 30), (await ids(-50, 1000)).length]).toEqual([
    10,
    [],
    1000,
  ]);
});

test('filters all users by description and includes those with unknown values', async () => {
  // The third user has said nothing about their looks and has an age but no birth year. The
  // filters must keep such users in the results, as a missing value isn't a contradiction.
  const descriptions = {
    braided: { hair_style: 'Long Braids', gender: 'Woman', interests: ['amapiano'], birth_year: 2000 },
    shaved: {
      hair_style: 'Bald',
      gender: 'male',
      body_type: 'Tall',
      interests: ['Art', 'food'],
      birth_year: 1970,
    },
    unsaid: { interests: [], age: 30, birth_year: null },
  };
  const me = await person('describing');
  for (const [name, row] of Object.entries(descriptions)) {
    const { id } = await person(`looks_${name}`);
    const columns = Object.keys(row);
    // The first parameter is the id, so the columns start at the second: index 0 becomes $2. The
    // array of assignments turns into text with commas between its elements, which is just what
    // the SET clause needs.
    await backend.sql(
      `update profiles set ${columns.map((column, index) => `${column} = $${index + 2}`)} where id = $1`,
      [id, ...Object.values(row)],
    );
  }
  // All three usernames start with the six characters that the query searches for. Cutting them
  // off leaves the keys of the descriptions, and sorting makes the comparison independent of the
  // ranking.
  const found = async (p_looks: object) =>
    ((await me.client.rpc('search_people', { p_query: 'looks_', p_looks })).data as { username: string }[])
      .map(({ username }) => username.slice(6))
      .sort();
  // The age of someone born in 2000 who has had this year's birthday. The filter covers five years
  // from there, so it includes that user and excludes the one born in 1970.
  const age = new Date().getFullYear() - 2000;
  // A given value has to match in a loose sense: Braids finds Long Braids, and female finds Woman.
  // Every given filter must hold unless the value is unknown, so a short body type keeps the
  // braided user, who gave none, but not the tall one. Interests are the exception: one of them
  // must be present, and the user without any drops out.
  for (const [wanted, names] of [
    [{}, ['braided', 'shaved', 'unsaid']],
    [{ gender: 'female' }, ['braided', 'unsaid']],
    [{ hair_style: 'Braids', body_type: 'Short' }, ['braided', 'unsaid']],
    [{ body_type: 'Short' }, ['braided', 'unsaid']],
    [{ interests: ['music', 'amapiano'] }, ['braided']],
    [{ interests: ['art'], gender: 'male' }, ['shaved']],
    [{ ages: [age, age + 4] }, ['braided', 'unsaid']],
  ] as const)
    expect([wanted, await found(wanted)]).toEqual([wanted, names]);
});

test('follow lists omit hidden, undiscoverable and blocked users', async () => {
  const [celebrity, fan, viewer] = await Promise.all(['idol', 'fan', 'viewer'].map((name) => person(name)));
  await follow(fan, celebrity);
  await follow(celebrity, fan);
  // Gives the followers and the followed as two comma-separated texts, so an empty text means that
  // nobody is listed.
  const lists = async (client: Person['client']) =>
    (
      await Promise.all([
        client.rpc('follow_list', { p_user_id: celebrity.id, p_mode: 'followers' }),
        client.rpc('follow_list', { p_user_id: celebrity.id, p_mode: 'following' }),
      ])
    ).map(({ data }) => data!.map(({ username }: { username: string }) => username).join());
  const shown = { identity_mode: 'public', is_discoverable: true };
  // The two users follow each other, so each row predicts the same text for both lists. The owner
  // goes on seeing the fan in every case, while others see nobody as soon as either of the two is
  // hidden, since the lists name one side and belong to the other.
  for (const [who, mode, own, others] of [
    [fan, {}, 'fan', 'fan'],
    [fan, { is_discoverable: false }, 'fan', ''],
    // Mutual followers see each other's events, so a hidden user isn't listed.
    [fan, { identity_mode: 'ghost' }, 'fan', ''],
    [fan, { identity_mode: 'celebrity' }, 'fan', ''],
    [celebrity, { identity_mode: 'ghost' }, 'fan', ''],
    [celebrity, { identity_mode: 'celebrity' }, 'fan', ''],
  ] as const) {
    // Starts from visible settings and adds the mode under test, so nothing from the previous row
    // remains. The reset at the end of the loop does the same for the checks after it.
    await change(who, { ...shown, ...mode });
    expect([mode, await lists(celebrity.client)]).toEqual([mode, [own, own]]);
    for (const client of [viewer.client, backend.guest()])
      expect([mode, await lists(client)]).toEqual([mode, [others, others]]);
    await change(who, shown);
  }
  // The score is hidden too: a change would reveal when the user goes out.
  const score = async () =>
    (await celebrity.client.rpc('follow_list', { p_user_id: celebrity.id, p_mode: 'followers' })).data![0]
      .vibe_score;
  expect(await score()).toEqual(expect.any(Number));
  await change(fan, { identity_mode: 'ghost' });
  expect(await score()).toBeNull();
  await change(fan, shown);
  await block(fan, viewer);
  expect(await lists(viewer.client)).toEqual(['', '']);
  // The two users didn't follow each other, so the blocked one receives no signal.
  const told = await backend.sql('select user_id from own_removals where user_id in ($1, $2)', [
    fan.id,
    viewer.id,
  ]);
  expect(told).toEqual([{ user_id: fan.id }]);
});

test("shows a new hidden follower's notification only to friends", async () => {
  const [hider, celebrity] = await Promise.all(['shy_fan', 'shy_idol'].map((name) => person(name)));
  await change(hider, { identity_mode: 'ghost' });
  await follow(hider, celebrity);
  // Sends the notification again on every call and then reads what arrived. The first attempt must
  // leave nothing behind; after the idol follows back, the same request delivers the name. That
  // shows that the friendship decides and not the number of attempts.
  const told = async () => {
    await hider.client
      .rpc('send_notification', { p_type: 'follow', p_subject_id: celebrity.id })
      .throwOnError();
    const { data } = await celebrity.client.from('notifications').select('actor_id').throwOnError();
    return data!.map(({ actor_id }) => actor_id);
  };
  expect(await told()).toEqual([]);
  await follow(celebrity, hider);
  expect(await told()).toEqual([hider.id]);
});

test("suggestions don't reveal whom a hidden user follows", async () => {
  const [hider, love, watcher] = await Promise.all(['hider', 'love', 'watcher'].map((name) => person(name)));
  await follow(watcher, hider);
  await follow(hider, love);
  // Keeps the suggestions with a mutual count above zero. The watcher follows the hider, and the
  // hider follows love, so love has a count of one that comes from the hider alone. Showing it
  // after the hider has gone hidden would reveal that follow.
  const shared = async () =>
    (await watcher.client.rpc('suggested_follows', { p_user: watcher.id, p_limit: 100 })).data
      ?.filter(({ mutual_count }: { mutual_count: number }) => mutual_count)
      .map(({ username }: { username: string }) => username);
  expect(await shared()).toEqual(['love']);
  for (const identity_mode of ['ghost', 'celebrity']) {
    await change(hider, { identity_mode });
    expect([identity_mode, await shared()]).toEqual([identity_mode, []]);
  }
});

test('only the blocker sees a block; aliases have no name or stats', async () => {
  const [maker, otherUser] = await Promise.all(['maker', 'other'].map((name) => person(name)));
  const readTies = async (client: Person['client'], { id }: Person) =>
    (await client.rpc('ties_with', { p_user_id: id })).data![0];
  const blocked = async ({ client }: Person) => (await client.rpc('blocked_people')).data;
  await follow(otherUser, maker);
  const none = { follows: false, follows_back: false, is_blocked: false, followers: 0, following: 0 };
  // The first two values describe the tie between the caller and the other person, while the
  // counts belong to that person. Here the other user follows the maker, so follows_back is true
  // and their own following count is 1. A guest sees the same count but no ties.
  expect(await readTies(maker.client, otherUser)).toEqual({ ...none, follows_back: true, following: 1 });
  expect(await readTies(backend.guest(), otherUser)).toEqual({ ...none, following: 1 });
  await block(maker, otherUser);
  expect(await readTies(maker.client, otherUser)).toEqual({ ...none, is_blocked: true });
  // The blocked user gets no row at all, which looks the same as an account that doesn't exist.
  // The blocker still gets a row, because the block has to be visible to be lifted.
  expect(await readTies(otherUser.client, maker)).toBeUndefined();
  expect([await blocked(maker), await blocked(otherUser)]).toEqual([
    [expect.objectContaining({ id: otherUser.id, username: 'other' })],
    [],
  ]);
  // Gives the blocked user a display name while they are a ghost. The list must show the alias
  // without that name or a picture, or blocking someone would uncover who is behind an alias. The
  // follower counts become null for the same reason.
  await change(otherUser, { identity_mode: 'ghost', display_name: 'Other One' });
  expect(await blocked(maker)).toEqual([
    {
      id: otherUser.id,
      username: expect.stringMatching(/^([A-Z][a-z]+){2}$/),
      display_name: null,
      avatar_url: null,
    },
  ]);
  expect(await readTies(maker.client, otherUser)).toMatchObject({
    is_blocked: true,
    followers: null,
    following: null,
  });
  expect((await backend.guest().rpc('blocked_people')).error?.message).toContain('permission denied');
});

describe('who_was_there', () => {
  const hour = 3_600_000;
  const hoursAgo = (hours: number) => new Date(Date.now() - hours * hour).toISOString();
  // The period ends an hour ago, because users of other tests are at events now.
  const ask = (client: Person['client'], hours = 24, p_venue?: string) =>
    client.rpc('who_was_there', { p_from: hoursAgo(hours), p_to: hoursAgo(1), p_venue });
  // Inserts the visit directly, so it can lie in the past and carry the mode that was valid at
  // that time. The mode belongs to the visit and is independent of the profile's present one.
  const touchDown = (event_id: string, { id }: Person, hours: number, mode = 'public') =>
    backend.insert('live_checkins', {
      event_id,
      user_id: id,
      checked_in_at: hoursAgo(hours),
      identity_mode: mode,
    });

  test('lists each visible user once, with the latest event', async () => {
    const [me, dancer] = [await person('looks_for'), await person('dancer')];
    const place = (name: string) =>
      backend.insert('events', {
        author_id: ada.id,
        title: 'Night',
        event_date: new Date(),
        venue_name: name,
      });
    // The first name contains a percent sign and an underscore, which are wildcards in patterns.
    // It is used below to show that the venue search takes them literally.
    const [first, second] = [await place('Old 100%_Foundry'), await place('Roof')];
    // The dancer visits the first venue five hours ago and the second one three hours ago, and the
    // seeker has been to both. Without a filter the later visit has to win.
    await touchDown(first, dancer, 5);
    await touchDown(second, dancer, 3);
    for (const event of [first, second]) await touchDown(event, me, 4);

    const hidden: [string, Record<string, unknown>][] = [
      ['hides_as_ghost', { identity_mode: 'ghost' }],
      ['hides_as_star', { identity_mode: 'celebrity' }],
      ['not_to_be_found', { is_discoverable: false }],
      ['keeps_places', { share_events: false }],
      ['has_left', { deleted_at: new Date().toISOString() }],
    ];
    // Each of these people checks in first and hides afterwards, by SQL. Any one of the settings
    // must be enough to keep them off the list, even though the visit itself was public.
    for (const [name, hidingMethod] of hidden) {
      const they = await person(name);
      await touchDown(first, they, 2);
      const set = Object.keys(hidingMethod).map((column, index) => `${column} = $${index + 2}`);
      await backend.sql(`update profiles set ${set} where id = $1`, [
        they.id,
        ...Object.values(hidingMethod),
      ]);
    }
    const [hidThen, blocking, blocked] = await Promise.all(
      ['hid_then', 'blocks_me', 'blocked_by_me'].map((name) => person(name)),
    );
    // This profile is public now, but the visit was made as a ghost. Leaving ghost mode must not
    // reveal it afterwards. The other two cover blocks in both directions.
    await touchDown(first, hidThen, 2, 'ghost');
    for (const they of [blocking, blocked]) await touchDown(first, they, 2);
    await block(blocking, me);
    await block(me, blocked);

    const found = async (...about: [number?, string?]) =>
      (await ask(me.client, ...about)).data!.map((row: any) => [row.username, row.venue_name]);
    // The dancer is the only one left out of nine people at the events besides the seeker, and
    // appears once with the latest venue.
    expect(await found()).toEqual([['dancer', 'Roof']]);
    expect(await found(24, '100%_fou')).toEqual([['dancer', 'Old 100%_Foundry']]);
    // The search text may contain more than the venue's name, such as the city after it, and still
    // match. Taken as a pattern, o%y would match the foundry, so its empty result proves that the
    // text is literal. The last search covers four hours only and misses the visit five hours ago.
    expect(await found(24, 'roof, Johannesburg')).toEqual([['dancer', 'Roof']]);
    expect(await found(24, 'o%y')).toEqual([]);
    expect(await found(4, 'foundry')).toEqual([]);

    // Sets the birth year so that the person turns the given age this year, and reads the range
    // that others are shown. The age column stays at 30 throughout, yet a missing birth year gives
    // null, so the range must come from the birth year. Ages from fifty share one range: 71 gives
    // fifty_plus.
    const ageOf = async (years: number | null) => {
      await backend.sql(
        `update profiles set birth_date = null, age = 30, birth_year = extract(year from now()) - $2::integer where id = $1`,
        [dancer.id, years],
      );
      return (await ask(me.client)).data![0].age_range;
    };
    expect([await ageOf(25), await ageOf(40), await ageOf(71), await ageOf(null)]).toEqual([
      'twenties',
      'forties',
      'fifty_plus',
      null,
    ]);
  });

  test('rejects guests, periods over two days and dates older than 30', async () => {
    expect((await ask(backend.guest())).error?.message).toContain('permission denied');
    // Covers a period that is too long, one that ends before it begins, an infinite one and one
    // without limits. Null and infinity deserve their own cases because a comparison with null is
    // neither true nor false, and infinite dates have no ordinary difference.
    for (const args of [
      { p_from: hoursAgo(24 * 30), p_to: hoursAgo(0) },
      { p_from: hoursAgo(0), p_to: hoursAgo(3) },
      { p_from: '-infinity', p_to: 'infinity' },
      { p_from: null, p_to: null },
    ])
      expect(await ben.client.rpc('who_was_there', args)).toMatchObject({ data: null, error: {} });
    // The helper's period ends an hour ago, so 48.9 hours back makes 47.9 hours in all, which is
    // just inside the two days.
    expect((await ask(ben.client, 48.9)).error).toBeNull();

    // The number of lookups is limited; otherwise a user's whole past could be read day by day.
    const regular = await person('regular');
    const there = await addEvent(ada);
    await touchDown(there, ben, 0);
    const days = [29, 32, 60];
    // Earlier calls in this file have used up some of the allowed lookups. Clearing the log makes
    // the result depend only on the three dates below.
    await backend.sql('delete from app.lookup_log');
    // Moves the person's only visit to the day in question and asks for two hours around it. The
    // visit 29 days ago is found. For 32 and 60 days the answer is 22023, the PostgreSQL code for
    // an invalid parameter, and not an empty list.
    for (const day of days) {
      await backend.sql('delete from live_checkins where user_id = $1', [regular.id]);
      await touchDown(there, regular, day * 24);
      const { data, error } = await ben.client.rpc('who_was_there', {
        p_from: hoursAgo(day * 24 + 1),
        p_to: hoursAgo(day * 24 - 1),
      });
      expect([day, data?.length, error?.code]).toEqual(
        day < 30 ? [day, 1, undefined] : [day, undefined, '22023'],
      );
    }
  });
});

test('hides crossed paths while either user is hidden', async () => {
  const [user, otherUser] = [await person('crosser'), await person('crossed')];
  const event = await addEvent(ada);
  for (const who of [user, otherUser])
    await who.client.from('live_checkins').insert({ event_id: event, user_id: who.id });
  // Reads both the list of paths and the count. If only one of them hid the other user, the number
  // would still reveal the shared visits.
  const readProfiles = async () => [
    (await user.client.rpc('get_crossed_paths', { p_user_id: user.id })).data!.length,
    (await user.client.rpc('count_path_crossings', { p_user_a: user.id, p_user_b: otherUser.id })).data,
  ];
  const seen = [await readProfiles()];
  // The settings add up from one step to the next. The second step leaves ghost mode but stops
  // sharing events, so the result remains zero, and the third shares them again, which brings the
  // path back. Hidden paths are therefore only withheld and not deleted.
  for (const mode of [
    { identity_mode: 'ghost' },
    { identity_mode: 'public', share_events: false },
    { share_events: true },
    { is_discoverable: false },
  ]) {
    await change(otherUser, mode);
    seen.push(await readProfiles());
  }
  expect(seen).toEqual([
    [1, 1],
    [0, 0],
    [0, 0],
    [1, 1],
    [0, 0],
  ]);
});

test('crossed paths list every place, also events without a venue', async () => {
  const [user, otherUser] = [await person('traveller'), await person('travels_too')];
  const venues = ['Bar', 'Deck', 'Hall', 'Park', 'Yard'];
  // The last event has no venue and must be listed under its title. Leaving it out would lose a
  // shared place, and a null in the list would have to be handled by everyone who reads it.
  for (const venue_name of [...venues, null]) {
    const event_id = await backend.insert('events', {
      ...{ author_id: ada.id, title: 'Zoo braai', event_date: new Date(), venue_name },
    });
    for (const { id: user_id } of [user, otherUser])
      await backend.insert('live_checkins', { event_id, user_id });
  }
  const { data } = await user.client.rpc('get_crossed_paths', { p_user_id: user.id });
  expect(data![0].venues).toEqual([...venues, 'Zoo braai']);
});

test('compares scores even if no other user is online', async () => {
  const [me, otherUser] = [await person('compares'), await person('offline_star')];
  // Both users are offline and have different fractional scores, so each can be recognised in the
  // sample. The caller's own score must be missing, as comparing it with itself would mean
  // nothing.
  await backend.sql(
    `update profiles set is_online = false, last_active_at = now(), vibe_score = case id when $1 then 71.25 else 72.5 end
     where id in ($1, $2)`,
    [me.id, otherUser.id],
  );
  const { data } = await me.client.rpc('score_sample');
  expect([data!.includes(71.25), data!.includes(72.5)]).toEqual([false, true]);
});

test('finds all attendees of a crowded event, also for Sparks', async () => {
  const me = await person('early_bird');
  const event_id = await addEvent(ada);
  await backend.insert('live_checkins', { event_id, user_id: me.id });
  await backend.sql(
    `with crowd as (
       insert into auth.users (id, email, raw_user_meta_data)
       select gen_random_uuid(), 'crowd' || n || '@example.com', '{"birth_year": 1990}'
       from generate_series(1, 130) n returning id)
     select from crowd`,
  );
  // Spreads the arrivals over 130 minutes, one per minute into the past, so the last row returned
  // is the earliest visitor. That one would be the first to be lost if the function looked only at
  // recent arrivals.
  const crowd = await backend.sql(
    `insert into live_checkins (event_id, user_id, checked_in_at)
     select $1, id, now() - row_number() over () * interval '1 minute' from auth.users where email like 'crowd%'
     returning user_id`,
    [event_id],
  );
  const crossedPaths = await me.client.rpc('get_crossed_paths', { p_user_id: me.id, p_limit: 200 });
  expect(crossedPaths.data).toHaveLength(130);
  const first = crowd.at(-1).user_id;
  const spark = (ids: string[]) =>
    me.client.rpc('send_spark_notifications', { p_sender_id: me.id, p_recipient_ids: ids });
  // A Spark reaches someone with a shared event and nobody else: Ben wasn't there and counts 0,
  // while the earliest visitor of the crowd counts 1 even among 130 people.
  expect([(await spark([ben.id])).data, (await spark([first])).data]).toEqual([0, 1]);
});

test('shows the location of a hidden user only to mutual followers', async () => {
  const [hidden, pal, fan, stranger] = await Promise.all(
    ['invisible', 'close_pal', 'one_way_fan', 'passer_by'].map((name) => person(name)),
  );
  await Promise.all([follow(hidden, pal), follow(pal, hidden), follow(fan, hidden)]);
  // The event is then moved to begin three days ago and end tomorrow. Both assignments in that
  // update see the old date, so the end is one day after today and not one day after the new
  // start.
  const event_id = await addEvent(ada);
  // also on the fourth day of a festival
  await backend.sql(
    'update events set event_date = event_date - 3, end_date = event_date + 1 where id = $1',
    [event_id],
  );
  // The hidden user gets an RSVP and both kinds of check-in, while the others get only a live one.
  // This gives each of the three tables a row that could reveal them.
  await backend.insert('event_rsvps', { event_id, user_id: hidden.id, status: 'going' });
  for (const { id } of [hidden, pal, fan, stranger])
    await backend.insert('live_checkins', { event_id, user_id: id });
  await backend.insert('event_checkins', { event_id, user_id: hidden.id });

  const tables = ['event_rsvps', 'live_checkins', 'event_checkins'];
  // Asks everything that could tell where the hidden user is, and returns the names of the sources
  // that do. The expected lists below thus read as a table of who learns what, and a new source
  // needs an entry here to be covered.
  const tells = async ({ id, client }: Person) => {
    const hour = 3_600_000;
    const around = { p_from: new Date(Date.now() - hour), p_to: new Date(Date.now() + hour) };
    const pair = { p_user_a: id, p_user_b: hidden.id };
    const responses = {
      ...Object.fromEntries(
        tables.map((table) => [table, client.from(table).select('user_id').eq('user_id', hidden.id)]),
      ),
      event_attendees: client.rpc('event_attendees', { p_event_id: event_id }),
      event_presence: client.rpc('event_presence', { p_event_id: event_id }),
      crew_activity: client.rpc('crew_activity'),
      feed_people: client
        .rpc('feed_people')
        .then(({ data, error }) => ({ data: [data?.out, data?.activity], error })),
      touchdowns: client.rpc('profile_counts', { p_user_id: hidden.id }),
      crossings: client.rpc('count_path_crossings', pair),
      get_crossed_paths: client.rpc('get_crossed_paths', { p_user_id: id }),
      who_was_there: client.rpc('who_was_there', around),
    };
    const told: string[] = [];
    for (const [name, response] of Object.entries(responses)) {
      const { data, error } = (await response) as any;
      expect([name, error]).toEqual([name, null]);
      // Two of the functions return numbers and no ids, so searching the text for the id would
      // miss them. For these, any number above zero counts as telling.
      const figure = name === 'touchdowns' ? data.touchdowns : name === 'crossings' ? data : 0;
      if (figure > 0 || JSON.stringify(data).includes(hidden.id)) told.push(name);
    }
    return told;
  };
  const lists = ['event_attendees', 'event_presence'];
  const crew = ['crew_activity', 'feed_people'];
  const statNames = ['touchdowns', 'crossings'];
  const finders = ['get_crossed_paths', 'who_was_there'];
  const touchDownNotice = () =>
    hidden.client.rpc('send_notification', { p_type: 'checkin', p_subject_id: event_id });
  // While the user is public, a stranger learns of the visit through the lists, counts and finders
  // but not from the tables themselves. A follower additionally sees it in the activity of people
  // they follow.
  expect(await tells(stranger)).toEqual([...lists, ...statNames, ...finders]);
  expect(await tells(fan)).toEqual([...lists, ...crew, ...statNames, ...finders]);
  const hide = () => change(hidden, { is_discoverable: false });
  // Hiding has to inform the event's open pages that both the guests and the presence have
  // changed. Otherwise the name would stay on screens that loaded the list earlier.
  expect(await backend.newsOf(`event:${event_id}`, hide)).toEqual(['guests', 'presence']);
  expect([await tells(stranger), await tells(fan)]).toEqual([[], []]);
  // A mutual follower may read even the table rows, but the finders leave the hidden user out for
  // them as well.
  expect(await tells(pal)).toEqual([...tables, ...lists, ...crew, ...statNames]);
  expect((await touchDownNotice()).data).toBe(0);
  // The counts still include everyone: one person is going, and four are here. Only the names are
  // withheld.
  const { data } = await stranger.client.rpc('event_counts', { p_event_id: event_id });
  expect(data).toMatchObject({ going: 1, here: 4 });
});

test('a deleted Touch Down crosses no paths, and paths cross once per event', async () => {
  const [user, otherUser] = [await person('stays_there'), await person('disappears')];
  const [first, second] = [await addEvent(ada), await addEvent(ada)];
  const touchDown = (event_id: string, who: Person) =>
    who.client.from('live_checkins').insert({ event_id, user_id: who.id });
  const crossings = async () =>
    (await user.client.rpc('get_crossed_paths', { p_user_id: user.id })).data!.map(
      (row: any) => row.crossings,
    );
  // Both users check in to both events, which makes two crossings. Deleting one visit leaves one,
  // and checking in again brings back two and not three.
  for (const event of [first, second]) for (const who of [user, otherUser]) await touchDown(event, who);
  const seen = [await crossings()];
  await otherUser.client.from('live_checkins').delete().eq('event_id', second).eq('user_id', otherUser.id);
  seen.push(await crossings());
  await touchDown(second, otherUser);
  seen.push(await crossings());
  // The traces are gone for good after disappearing, even if it is undone right away. Undoing
  // restores settings and not visits, so the list ends up empty.
  await otherUser.client.rpc('panic_disappear');
  await otherUser.client.rpc('undo_panic');
  seen.push(await crossings());
  expect(seen).toEqual([[2], [1], [2], []]);
});

test('a crew can be joined by invitation only', async () => {
  const [owner, friend, outsider] = await Promise.all(
    ['owner', 'friend', 'outsider'].map((name) => person(`crew.${name}`)),
  );
  const crew = (await owner.client.rpc('create_crew', { p_name: ' Amapiano ' })).data as any;
  expect(crew).toMatchObject({ name: 'Amapiano', owner_id: owner.id, icon: 'account-group' });
  const invite = (from: Person, to: Person) =>
    from.client
      .from('crew_invites')
      .upsert(
        { crew_id: crew.id, inviter_id: from.id, invitee_id: to.id, status: 'pending' },
        { onConflict: 'crew_id,invitee_id' },
      );
  // Looks up the friend's invitation whoever accepts it. This lets the outsider try an invitation
  // that exists but belongs to someone else, which is the interesting case.
  const accept = async (who: Person) => {
    const [open] = await backend.sql('select id from crew_invites where crew_id = $1 and invitee_id = $2', [
      crew.id,
      friend.id,
    ]);
    return who.client.rpc('accept_crew_invite', { p_invite_id: open.id });
  };
  const crews = async (who: Person) => (await who.client.from('crews').select('id')).data?.length;

  expect((await invite(outsider, outsider)).error?.code).toBe('42501');
  expect(
    (await outsider.client.from('crew_members').insert({ crew_id: crew.id, user_id: outsider.id })).error,
  ).not.toBeNull();
  expect((await invite(owner, friend)).error).toBeNull();
  expect([await crews(friend), await crews(outsider)]).toEqual([1, 0]);

  // The friend tries to replace the inviter while declining. The status may be changed, but the
  // inviter must stay the owner, or the refusal would be attributed to the wrong person.
  const declined = await friend.client
    .from('crew_invites')
    .update({ status: 'declined', inviter_id: friend.id })
    .eq('crew_id', crew.id)
    .select('inviter_id');
  expect(declined.data).toEqual([{ inviter_id: owner.id }]);
  // A declined invitation can't be accepted later; the owner has to send it again. Setting the
  // status to accepted directly is refused as well, so membership is gained through the function
  // alone.
  expect((await accept(friend)).error?.code).toBe('42501');
  expect((await invite(owner, friend)).error).toBeNull();
  expect(
    (await friend.client.from('crew_invites').update({ status: 'accepted' }).eq('crew_id', crew.id)).error,
  ).not.toBeNull();
  expect((await accept(outsider)).error?.code).toBe('42501');
  expect((await accept(friend)).data).toBe(true);
  expect((await invite(owner, friend)).error?.message).toContain('already in the crew');

  expect((await invite(friend, outsider)).error).toBeNull();
  // An invited person can see the crew before joining, so that they know what they are asked to
  // join. The block by the inviter takes this view away again.
  expect(await crews(outsider)).toBe(1);
  await friend.client.from('user_blocks').insert({ blocker_id: friend.id, blocked_id: outsider.id });
  expect(await crews(outsider)).toBe(0);

  // Returns the number of rows removed. A deletion that isn't permitted reports zero and no error,
  // which is what a member gets when trying to remove the owner, and the owner when trying to
  // leave.
  const leave = async (who: Person, whom: Person) =>
    (
      await who.client
        .from('crew_members')
        .delete()
        .eq('crew_id', crew.id)
        .eq('user_id', whom.id)
        .select('id')
    ).data?.length;
  expect(await leave(friend, owner)).toBe(0);
  expect(await leave(owner, owner)).toBe(0);
  // Removing a member also cancels their invitations, so that they can't return through a friend.
  const lateInvitee = await person('crew.late');
  expect((await invite(friend, lateInvitee)).error).toBeNull();
  // The three values are read one after the other: the invited person sees the crew, the owner
  // removes the friend who invited them, and the crew is no longer visible.
  expect([await crews(lateInvitee), await leave(owner, friend), await crews(lateInvitee)]).toEqual([1, 1, 0]);
});

test.each([
  ['crews', 'crew_invites', 'crew_id'],
  ['clubs', 'club_invitations', 'club_id'],
])('a stranger can invite a user to three %s, whatever their result', async (groups, invitations, key) => {
  const [pest, guest] = await Promise.all(['caller', 'called'].map((name) => person(`${groups}.${name}`)));
  // Creates a new group for each invitation, so a limit per group wouldn't stop it. The limit has
  // to be counted per pair of people.
  const ask = async () => {
    const group = await backend.insert(groups, { name: 'I know where you live', owner_id: pest.id });
    if (groups === 'crews')
      await backend.insert('crew_members', { crew_id: group, user_id: pest.id, role: 'owner' });
    const invitation = { [key]: group, inviter_id: pest.id, invitee_id: guest.id };
    return (await pest.client.from(invitations as any).insert(invitation)).error?.message ?? 'asked';
  };
  expect([await ask(), await ask(), await ask()]).toEqual(['asked', 'asked', 'asked']);
  await guest.client
    .from(invitations as any)
    .update({ status: 'declined' })
    .eq('invitee_id', guest.id);
  expect(await ask()).toContain('wait for them');
  // Deleting the groups must not bring back the three attempts. The count therefore can't be taken
  // from the invitations that still exist. Once the guest follows the sender, they are no stranger
  // any more and the next invitation goes through.
  await backend.sql(`delete from ${groups} where owner_id = $1`, [pest.id]);
  expect(await ask()).toContain('wait for them');
  await guest.client.from('follows').insert({ follower_id: guest.id, following_id: pest.id });
  expect(await ask()).toBe('asked');
});

test.each([
  ['crew', 'crews', 'crew_invites', 'crew_id'],
  ['club', 'clubs', 'club_invitations', 'club_id'],
] as const)(
  'a refused invitation to a %s can be repeated twice, even after renaming',
  async (kind, groups, invitations, key) => {
    const [pest, guest] = await Promise.all(['asker', 'asked'].map((name) => person(`${kind}.${name}`)));
    const group = await backend.insert(groups, { name: 'Friends', owner_id: pest.id });
    if (kind === 'crew')
      await backend.insert('crew_members', { crew_id: group, user_id: pest.id, role: 'owner' });
    const invitation = { [key]: group, inviter_id: pest.id, invitee_id: guest.id, status: 'pending' };
    const ask = async () => {
      const table = pest.client.from(invitations as any);
      // A crew keeps one row per invited person, so asking again has to update that row, while a
      // club gets a new invitation each time. The limit has to be the same for both, although one
      // leaves several rows and the other just one.
      const sent =
        kind === 'crew'
          ? table.upsert(invitation, { onConflict: 'crew_id,invitee_id' })
          : table.insert(invitation);
      const { data, error } = await sent.select('id').single();
      if (error) return error.message;
      const p_type = kind === 'crew' ? 'crew_invite' : 'follow';
      await pest.client.rpc('send_notification', { p_type, p_subject_id: data.id });
      await guest.client
        .from(invitations as any)
        .update({ status: 'declined' })
        .eq('id', data.id);
      // Renames the group after each refusal. A limit that recognised the invitation by the
      // group's name would start again from zero here.
      await pest.client.from(groups).update({ name: 'I know where you live' }).eq('id', group);
      return 'asked';
    };
    expect([await ask(), await ask(), await ask()]).toEqual(['asked', 'asked', 'asked']);
    expect(await ask()).toContain('wait for them');
    // Moves the recorded usage two days into the past and runs the scheduled jobs. The refusal
    // must outlast both, so repeated invitations don't become possible again just by waiting for a
    // clean-up.
    await backend.sql(`update app.quotas set since = since - interval '2 days' where user_key = $1`, [
      pest.id,
    ]);
    await backend.runJobs();
    expect(await ask()).toContain('wait for them');
  },
);

test('counts repeated crew invitations only once', async () => {
  const [founder, member, guest] = await Promise.all(
    ['hourly.founder', 'hourly.member', 'hourly.guest'].map((name) => person(name)),
  );
  const crew_id = await backend.insert('crews', { name: 'Friends', owner_id: founder.id });
  for (const { id } of [founder, member])
    await backend.insert('crew_members', {
      crew_id,
      user_id: id,
      role: id === founder.id ? 'owner' : 'member',
    });
  const ask = async (who: Person, minutes: number) => {
    // Makes the existing invitations older, as if the given minutes had passed. The replica
    // setting turns off ordinary triggers, and set local limits it to this transaction, so the
    // triggers work again for the request below. The minutes are written into the text because
    // several statements in one query can't take parameters.
    await backend.sql(`
      begin;
      set local session_replication_role = replica;
      update crew_invites set created_at = created_at - interval '${minutes} minutes';
      commit`);
    const { error } = await who.client
      .from('crew_invites')
      .upsert(
        { crew_id, inviter_id: who.id, invitee_id: guest.id, status: 'pending' },
        { onConflict: 'crew_id,invitee_id' },
      );
    const [asked] = await backend.sql(
      `select amount::int from app.quotas where user_key = $1 and resource like 'asks %'`,
      [who.id],
    );
    return error ? 'refused' : asked.amount;
  };
  // The founder and the member each have their own count. The member asks for the first time,
  // which gives 1, and asking again a minute later is treated as the same request.
  expect([await ask(founder, 0), await ask(member, 2000), await ask(member, 1)]).toEqual([1, 1, 1]);
  const hourly = [];
  for (const minutes of Array(5).fill(50)) hourly.push(await ask(member, minutes));
  // With 50 minutes between requests, one that follows less than an hour after the last counted
  // one is free. Starting from the counted request, the next ones come after about 51 minutes
  // (free), 101 (counted, 2), 151 (free), 201 (counted, 3) and 251 (free). The one after that
  // would be the fourth and is refused.
  expect(hourly).toEqual([1, 2, 2, 3, 3]);
  expect(await ask(member, 50)).toBe('refused');
});

test("a crew's owner can remove blocked members, and others can't invite them back", async () => {
  const [owner, friend, pest, banned] = await Promise.all(
    ['keeper', 'good_friend', 'pest', 'banned'].map((name) => person(`crew.${name}`)),
  );
  const crew_id = (await owner.client.rpc('create_crew', { p_name: 'Quiet' })).data!.id;
  for (const { id } of [friend, pest]) await backend.insert('crew_members', { crew_id, user_id: id });
  const members = async (who: Person) =>
    (await who.client.from('crew_members').select('user_id').eq('crew_id', crew_id)).data?.length;
  const invite = (whom: Person) =>
    friend.client
      .from('crew_invites')
      .upsert(
        { crew_id, inviter_id: friend.id, invitee_id: whom.id, status: 'pending' },
        { onConflict: 'crew_id,invitee_id' },
      )
      .select('id')
      .single();
  const crews = async (who: Person) => (await who.client.from('crews').select('id')).data?.length;

  expect((await invite(banned)).error).toBeNull();
  expect(await crews(banned)).toBe(1);
  await block(owner, banned);
  await block(owner, pest);
  await block(friend, pest);
  // Three people are in the crew. The owner still sees the blocked pest, as otherwise nobody could
  // remove him; the friend sees two because of their own block; and the pest, blocked by both
  // others, sees only himself.
  expect([await members(owner), await members(friend), await members(pest)]).toEqual([3, 2, 1]);

  // The invitation seems to succeed, but doesn't reach the user whom the owner has blocked.
  for (const again of [1, 2]) {
    const { data, error } = await invite(banned);
    expect([again, error, await crews(banned)]).toEqual([again, null, 0]);
    const accepted = await banned.client.rpc('accept_crew_invite', { p_invite_id: data!.id });
    expect(accepted.error?.code).toBe('42501');
    const p_subject_id = data!.id;
    const told = await friend.client.rpc('send_notification', { p_type: 'crew_invite', p_subject_id });
    expect(told.data).toBe(0);
  }

  await owner.client.from('crew_members').delete().match({ crew_id, user_id: pest.id }).throwOnError();
  expect([await members(owner), await crews(pest)]).toEqual([2, 0]);
});

test("only members see a crew's members, and ownership can't be taken", async () => {
  const [owner, friend, hidden, outsider] = await Promise.all(
    ['lebo', 'mpho', 'kagiso', 'eve'].map((name) => person(name)),
  );
  // The client chooses the id, which makes creation repeatable. Two calls at the same moment and a
  // third afterwards must produce one crew, while another user with the same id gets 23505. The
  // first call, with a link as colour, violates a check and must leave nothing behind that the
  // later ones would find.
  const crewId = '5d0f6c1e-3f0a-4a55-9f7e-6f1d1a7b2c3d';
  const make = (who: Person, more = {}) =>
    who.client.rpc('create_crew', { p_name: 'Squad', p_id: crewId, ...more });
  expect((await make(owner, { p_color: 'url(https://example.com)' })).error?.code).toBe('23514');
  await Promise.all([make(owner), make(owner)]);
  expect((await make(owner)).data).toMatchObject({ id: crewId, name: 'Squad' });
  expect((await make(outsider)).error?.code).toBe('23505');
  for (const who of [friend, hidden])
    await backend.insert('crew_members', { crew_id: crewId, user_id: who.id });
  // Editing the crew doesn't send texts to users who have blocked its owner.
  const texts = { name: 'I see you', description: 'Answer me', icon: 'I know your street' };
  await owner.client.from('crews').update(texts).eq('id', crewId);
  // Asking for the crew again returns what is stored. The name, description and icon are the
  // original ones, so neither the update before nor the new name in this call had an effect.
  expect((await make(owner, { p_name: 'I see you' })).data).toMatchObject({
    name: 'Squad',
    description: null,
    icon: 'account-group',
  });

  const members = async (who: Person) =>
    (await who.client.from('crew_members').select('user_id').eq('crew_id', crewId)).data
      ?.map(({ user_id }) => user_id)
      .sort();
  const memberIds = [owner.id, friend.id, hidden.id].sort();
  expect([await members(owner), await members(outsider)]).toEqual([memberIds, []]);
  // A guest is refused outright, whereas a signed-in outsider gets an empty list. The first lacks
  // permission for the table, the second just has no visible rows.
  expect((await backend.guest().from('crew_members').select('id')).error?.code).toBe('42501');

  const roles = () =>
    backend.sql('select user_id from crew_members where crew_id = $1 and role = $2', [crewId, 'owner']);
  const taken = await friend.client.from('crew_members').update({ role: 'owner' }).eq('user_id', friend.id);
  expect(taken.error?.code).toBe('42501');
  // These two requests may find no permitted row and end without an error, so the stored owner
  // role is checked afterwards instead of the results.
  await friend.client.from('crews').update({ owner_id: friend.id }).eq('id', crewId);
  await friend.client.from('crews').delete().eq('id', crewId);
  expect(await roles()).toEqual([{ user_id: owner.id }]);

  const candidates = async (who: Person, p_name?: string) =>
    (await who.client.rpc('crew_candidates', { p_crew_id: crewId, p_name })).data?.map(
      ({ id }: { id: string }) => id,
    );
  for (const whom of [friend, outsider, ada]) await follow(owner, whom);
  await follow(outsider, ada);
  // The friend is followed by the owner too but is already a member, so they aren't offered. The
  // outsider isn't in the crew and gets nobody, even though they follow Ada.
  expect([await candidates(owner), await candidates(outsider)]).toEqual([[ada.id, outsider.id], []]);
  expect([await candidates(owner, 'EV'), await candidates(outsider, 'ada')]).toEqual([[outsider.id], []]);

  const invitation = { crew_id: crewId, inviter_id: owner.id, invitee_id: hidden.id, status: 'accepted' };
  await backend.insert('crew_invites', invitation);
  // Counts the invitations that a person can read. When the invited user becomes a ghost, the
  // count falls to zero for the other member but stays at one for the two people directly
  // involved.
  const asked = async ({ client }: Person) => (await client.from('crew_invites').select('id')).data?.length;
  expect([await asked(friend), await asked(hidden), await asked(owner)]).toEqual([1, 1, 1]);

  await change(hidden, { identity_mode: 'ghost' });
  await change(outsider, { identity_mode: 'ghost' });
  expect([await asked(friend), await asked(hidden), await asked(owner)]).toEqual([0, 1, 1]);
  // The hidden member vanishes even from the owner's list, while they themselves still see
  // everyone. The list can therefore be shorter than the real membership.
  expect(await members(owner)).toEqual(memberIds.filter((id) => id !== hidden.id));
  expect(await members(hidden)).toEqual(memberIds);
  expect(await candidates(owner)).toEqual([ada.id]);
  // Sharing a crew or a club doesn't give access to a hidden profile.
  const club_id = await backend.insert('clubs', { name: 'Rovers', owner_id: ada.id });
  for (const { id: user_id } of [friend, hidden])
    await backend.insert('club_memberships', { club_id, user_id });
  // The second argument defaults to the hidden user, so the calls without it ask about them. Among
  // the three who ask, only Ada can read the profile: she owns the club, while the friend merely
  // shares it and the crew's owner isn't in it.
  const canSeeProfile = async ({ client }: Person, { id } = hidden) =>
    (await client.from('profiles').select('id').eq('id', id)).data?.length;
  expect([await canSeeProfile(friend), await canSeeProfile(owner), await canSeeProfile(ada)]).toEqual([
    0, 0, 1,
  ]);
  // An invitation doesn't reveal undiscoverable members before the user has joined.
  const newcomer = await person('crew.asked_in');
  await backend.insert('crew_invites', { crew_id: crewId, inviter_id: owner.id, invitee_id: newcomer.id });
  await change(friend, { is_discoverable: false });
  // The friend is undiscoverable and a member. Someone who has only been invited must not see them
  // yet, but the owner, who shares the crew already, does.
  expect([await canSeeProfile(newcomer, friend), await canSeeProfile(owner, friend)]).toEqual([0, 1]);
  await block(outsider, owner);
  const refused = await owner.client
    .from('crew_invites')
    .insert({ crew_id: crewId, inviter_id: owner.id, invitee_id: outsider.id, status: 'pending' });
  expect(refused.error?.message).toContain('not possible with this person');
});

test.each([
  ['was invited by another member', 'pending'],
  ['has declined another invitation', 'declined'],
  ['is in the crew', 'accepted'],
])("an invitation doesn't reveal whether a hidden user %s", async (_, status) => {
  const [owner, friend, hidden] = await Promise.all(
    ['first', 'second', 'hidden'].map((name) => person(`${status}.${name}`)),
  );
  const isIn = status === 'accepted';
  const crew_id = (await owner.client.rpc('create_crew', { p_name: 'Night owls' })).data!.id;
  for (const { id } of isIn ? [friend, hidden] : [friend])
    await backend.insert('crew_members', { crew_id, user_id: id });
  // Prepares the past that must stay secret: an open, a declined or an accepted invitation by the
  // owner. The rest of the test is the same for all three, so any difference in the responses
  // would tell the inviter which one it was.
  await backend.insert('crew_invites', { crew_id, inviter_id: owner.id, invitee_id: hidden.id, status });
  await change(hidden, { identity_mode: 'ghost' });

  const told: number[] = [];
  for (const who of [friend, friend, owner]) {
    const { data, error } = await who.client
      .from('crew_invites')
      .upsert(
        { crew_id, inviter_id: who.id, invitee_id: hidden.id, status: 'pending' },
        { onConflict: 'crew_id,invitee_id' },
      )
      .select('id, status')
      .single();
    expect([error, data?.status]).toEqual([null, 'pending']);
    const sendNotification = () =>
      who.client.rpc('send_notification', { p_type: 'crew_invite', p_subject_id: data!.id });
    told.push((await sendNotification()).data, (await sendNotification()).data);
  }
  // Three rounds with two notifications each: the friend's first one counts 1 and the repetitions
  // 0, and then the owner's first counts 1 again. A member is reported in the same way although
  // nothing is delivered to them, which the stored notifications confirm.
  expect(told).toEqual([1, 0, 0, 0, 1, 0]);
  const notices = await backend.sql('select id from notifications where recipient_id = $1', [hidden.id]);
  expect(notices.length > 0).toBe(!isIn);
  // The waiting time after repeated invitations is the same for members and non-members.
  const again: unknown[] = [];
  // Moves the invitations two hours back before each attempt, so each counts as a new request. The
  // third is refused for members and non-members alike.
  for (let hour = 0; hour < 3; hour++) {
    await backend.sql(`update crew_invites set created_at = created_at - interval '2 hours'`);
    const asked = owner.client.from('crew_invites').update({ status: 'pending' }).eq('crew_id', crew_id);
    again.push((await asked).error?.message);
  }
  expect(again).toEqual([undefined, undefined, 'permission denied: wait for them to accept']);
  // Invitations received while being a member aren't restored after leaving.
  await hidden.client.from('crew_members').delete().match({ crew_id, user_id: hidden.id });
  // After leaving, the former member must not see the crew through an invitation that was sent in
  // the meantime. In the other two cases the invitation is open and the crew remains visible to
  // the invited user.
  expect((await hidden.client.from('crews').select('id')).data?.length).toBe(isIn ? 0 : 1);
});

describe('names', () => {
  // Each entry holds the rule, the text that is sent and the text that must be stored. Some
  // invisible characters are part of valid text, such as those joining emojis, so they can't
  // simply all be removed. Of forty stacked accents two remain, which is still enough for the name
  // with two combining ones.
  test.each([
    ['keeps emojis and hyphens', 'Sipho 🎧 Dlamini-Ngcobo', 'Sipho 🎧 Dlamini-Ngcobo'],
    ['keeps accents, including combining ones', 'Zoë Nguye\u0302\u0303n', 'Zoë Nguye\u0302\u0303n'],
    ['keeps joined emojis and keycaps', '👩🏾‍🚀 Team 1️⃣ ❤️‍🔥', '👩🏾‍🚀 Team 1️⃣ ❤️‍🔥'],
    ['accepts a name similar to the brand', 'Zuze Support', 'Zuze Support'],
    ['keeps other scripts', 'தமிழ் நண்பர்கள்', 'தமிழ் நண்பர்கள்'],
    ['removes text direction marks', 'live.\u202Eohpis\u202C', 'live.ohpis'],
    ['removes invisible characters', 'T\u200Bha\u200Dbo\uFEFF\uFE0F \u2067M\u3164', 'Thabo M'],
    ['limits stacked accents', `Thabo${'\u0301'.repeat(40)}`, 'Thabo\u0301\u0301'],
    ['stores null for a blank name', '\u200B \u2800\u3164', null],
  ])('%s', async (_, sent, expected) => {
    expect((await change(ada, { display_name: sent })).error).toBeNull();
    expect((await profile(ada)).display_name).toBe(expected);
  });

  // The official names must be recognised in spite of other alphabets, accents, digits in place of
  // letters, separators, added words and shifted spaces. Each spelling is tried by an ordinary
  // user, the admin, a guest before sign-up, and as the name of a business.
  test.each([
    'Zuzez',
    'Dav Orozo',
    'dav.orozo',
    'A-D-M-I-N',
    'Súpport',
    '•Official•',
    'ａｄｍｉｎ',
    'Zuzez Support',
    'zuzez.help24',
    'Zuzez Payments',
    'Zuzez Refunds',
    'Dav Orozo Wallet',
    'Zuz\u0435z Help', // Cyrillic
    '\u0396\u03c5\u0396\u0395z', // Greek
    'Zuz\u0451z Help', // Cyrillic with an accent
    '\u01b7u\u0292ez',
    '\u{1f189}\u{1f184}\u{1f189}\u{1f174}\u{1f189}', // white letters in black squares
    '2uzez Cash',
    'Z u z e z',
    'Z.u.z.e.zRefunds',
    'Zu zez Help',
    'MyZuzezPay',
    'Zuze zRefunds',
    'Zuze ZRefunds',
  ])('rejects the official name %s', async (name) => {
    const as = async (who: Person) =>
      (await who.client.from('profiles').update({ display_name: name }).eq('id', who.id)).error?.message;
    expect(await as(ada)).toBe(`invalid input: "${name}" is taken`);
    // The admin may use the name, so the rule depends on who writes it and not on the text alone.
    // The message for a user contains the name as typed, and the check before sign-up has to
    // return the same words.
    expect(await as(admin)).toBeUndefined();
    const asked = await backend.guest().rpc('check_sign_up', { p_data: { display_name: name } });
    expect(asked.error?.message).toBe(`invalid input: "${name}" is taken`);
    const business = await ada.client
      .from('business_profiles')
      .insert({ user_id: ada.id, business_name: name });
    expect(business.error?.message).toContain('is taken');
  });

  // These names spell an official one only if the gaps between their words are ignored, and they
  // are plausible real names. They guard against making the recognition above too strict.
  test.each(['Zuze Zulu', 'Lizu Ze Zondo'])('accepts the name %s', async (display_name) => {
    expect((await change(ada, { display_name })).error).toBeNull();
  });

  // The value true marks a column that needs Ada's id. The table is evaluated while the tests are
  // being collected, before the setup has created her, so the id can't be written here directly
  // and is filled in when the test runs.
  test.each([
    ['events', 'venue_name', { title: 'Gig', author_id: true }],
    ['clubs', 'name', { owner_id: true }],
    ['competitions', 'name', { organizer_id: true }],
    ['players', 'full_name', { created_by: true }],
    ['gig_posts', 'title', { user_id: true }],
  ])('%s.%s is cleaned in the same way', async (table, column, row) => {
    const own: Record<string, unknown> = Object.fromEntries(
      Object.entries(row).map(([key, value]) => [key, value === true ? ada.id : value]),
    );
    const sent = { ...own, [column]: 'The\u200B \u202EYard' };
    expect((await ada.client.from(table).insert(sent).select(column).single()).data).toEqual({
      [column]: 'The Yard',
    });
  });

  test('official names are rejected as username and store address', async () => {
    // Sign-up isn't refused because of an official name: the username is replaced and the display
    // name left empty. The check before sign-up is what reports the problem to the user.
    const impostor = await person('Sup.port', { display_name: 'Support' });
    expect(await profile(impostor)).toMatchObject({
      username: expect.stringMatching(/^raroz_/),
      display_name: null,
    });
    // An official name is reported as taken although no profile has it, and a renaming fails with
    // the same code as a duplicate. A longer word that merely starts with one, like supporter,
    // stays free.
    expect((await ada.client.rpc('username_taken', { p_username: '_admin_' })).data).toBe(true);
    const take = { p_user_id: ada.id, p_username: 'zu_zez' };
    expect((await ada.client.rpc('update_username', take)).error?.code).toBe('23505');
    expect((await ada.client.rpc('username_taken', { p_username: 'supporter' })).data).toBe(false);
    const p_biz_id = await backend.insert('business_profiles', { user_id: ben.id, business_name: 'Ben' });
    const store = await ben.client.rpc('publish_store', { p_biz_id, p_slug: 'support' });
    expect(store.error?.code).toBe('23505');
  });
});

test('counts a day once, extends the streak and gives a weekly badge', async () => {
  const visit = async () => (await ada.client.rpc('log_visit')).data;
  // Sets a streak of six days whose last visit was the given number of days ago, without any
  // badges. One day ago, today's visit continues it to 7 and brings the weekly badge; two days
  // ago, a day is missing and the streak starts again at 1.
  const sixDaysUntil = (daysAgo: number) =>
    backend.sql(
      `update profiles set current_streak = 6, last_active = app.today() - $2::integer, badges = '{}' where id = $1`,
      [ada.id, daysAgo],
    );
  await sixDaysUntil(1);
  expect(await visit()).toEqual({ current_streak: 7, counted: true, badges: ['loyal_raroz'] });
  // The second visit on the same day returns the streak without raising it. The flag tells the app
  // whether this call was the one that counted.
  expect(await visit()).toMatchObject({ current_streak: 7, counted: false });
  await sixDaysUntil(2);
  expect(await visit()).toEqual({ current_streak: 1, counted: true, badges: [] });
  // A future date from a wrong clock doesn't add a visit.
  expect((await ada.client.rpc('log_visit', { p_day: '2031-01-02' })).error).not.toBeNull();
});

test('disappearing deletes all traces, but keeps old memories', async () => {
  const [runner, friend] = [await person('runner'), await person('companion')];
  await Promise.all([follow(runner, friend), follow(friend, runner)]);
  const told = async () => (await friend.client.from('activity_feed').select('action_type')).data;
  await change(runner, { lat: 1, lon: 1, is_online: true, last_seen: new Date().toISOString() });
  await runner.client
    .from('user_deep_profile')
    .insert({ user_id: runner.id, home_lat: 1, home_lon: 1 })
    .throwOnError();
  // One visit lies an hour back and one thirty hours, and both would normally stay valid for three
  // days. The recent one must be deleted on disappearing, while the older one is kept as a memory.
  for (const hours of [1, 30]) {
    await backend.sql(
      `insert into live_checkins (event_id, user_id, checked_in_at, expires_at)
       values ($1, $2, now() - make_interval(hours => $3), now() + interval '3 days')`,
      [await addEvent(ada), runner.id, hours],
    );
  }
  expect(await told()).toEqual([{ action_type: 'check_in' }, { action_type: 'check_in' }]);
  // Called twice, because a user in a hurry may tap again or the app may repeat the request. Both
  // calls have to succeed.
  for (let twice = 0; twice < 2; twice++)
    expect((await runner.client.rpc('panic_disappear')).data).toBe(true);
  // The friend no longer sees either visit, not even the older one that is still stored. The
  // profile loses its presence and position, and the private row stays but without the home
  // coordinates.
  expect(await told()).toEqual([]);
  expect(await profile(runner)).toMatchObject({
    identity_mode: 'ghost',
    is_discoverable: false,
    share_events: false,
    show_online: false,
    is_online: false,
    last_seen: null,
    lat: null,
    lon: null,
  });
  expect(await backend.sql('select from live_checkins where user_id = $1', [runner.id])).toHaveLength(1);
  const taste = await backend.sql('select home_lat, home_lon from user_deep_profile where user_id = $1', [
    runner.id,
  ]);
  expect(taste).toEqual([{ home_lat: null, home_lon: null }]);
});

test('returning restores the settings, and only later writes count', async () => {
  const runner = await person('returner');
  const was = { identity_mode: 'celebrity', is_discoverable: true, show_online: false, share_events: true };
  await change(runner, was);
  const event = await addEvent(ada);
  const tapped = new Date().toISOString();
  const vanish = () => runner.client.rpc('panic_disappear');
  await vanish();
  // The second call finds settings that are hidden already. If it saved these as the ones to
  // return to, undoing would leave the user hidden and the original settings would be lost.
  await vanish(); // retry after a lost response
  const hidden = { identity_mode: 'ghost', is_discoverable: false, show_online: false, share_events: false };
  expect(await profile(runner)).toMatchObject(hidden);

  // A late Touch Down from another phone stays hidden.
  const row = { event_id: event, user_id: runner.id };
  const touchDown = (checked_in_at: string) =>
    runner.client.from('live_checkins').insert({ ...row, checked_in_at });
  // The visit was recorded before disappearing but arrives afterwards. It is accepted without an
  // error, so the phone doesn't keep trying, yet nothing is stored. A visit with a later time is
  // stored normally.
  expect((await touchDown(tapped)).error).toBeNull();
  // Tries to replace the saved settings with a public mode and to send a position. Both must be
  // ignored: undoing later restores the celebrity mode, not the public one.
  await change(runner, { lat: 1, lon: 1, before_panic: { identity_mode: 'public' } });
  expect(await profile(runner)).toMatchObject({ lat: null, lon: null });
  expect(await backend.sql('select from live_checkins where user_id = $1', [runner.id])).toEqual([]);
  await touchDown(new Date().toISOString());
  expect(await backend.sql('select from live_checkins where user_id = $1', [runner.id])).toHaveLength(1);

  for (let twice = 0; twice < 2; twice++) expect((await runner.client.rpc('undo_panic')).data).toBe(true);
  expect(await profile(runner)).toMatchObject({ ...was, before_panic: null });

  await vanish();
  // Changing a setting by hand ends the possibility to undo. The call afterwards must leave the
  // other settings as they were hidden, since restoring them could override a decision that the
  // user has just made.
  await change(runner, { identity_mode: 'public' });
  await runner.client.rpc('undo_panic');
  expect(await profile(runner)).toMatchObject({ ...hidden, identity_mode: 'public' });
});

test('calculates the age from the birth date', async () => {
  const old = await person('agent', { birth_year: 2010 });
  const told = async () => {
    const { birth_year, age } = await profile(old);
    return [birth_year, age];
  };
  // The birth date wins over an age and a birth year that contradict it. Someone born on the first
  // of January has had this year's birthday on any day, so the age is simply the difference of the
  // years. Removing the date clears both derived values.
  await change(old, { birth_date: '1990-01-01', age: 44, birth_year: 2010 });
  expect(await told()).toEqual([1990, new Date().getFullYear() - 1990]);
  await change(old, { birth_date: null });
  expect(await told()).toEqual([null, null]);
});

test('requesting deletion cancels upcoming events, and keeping the account restores them', async () => {
  const [host, guest] = [await person('parting_host'), await person('parting_guest')];
  // PostgreSQL itself understands the word tomorrow as a date, so the upcoming event stays
  // upcoming whenever the test runs. The other event is long over and must keep its status through
  // all the steps.
  const dated = (title: string, day: string) =>
    backend.insert('events', { author_id: host.id, title, event_date: day, venue_name: 'Hall' });
  const ids = [await dated('Tomorrow', 'tomorrow'), await dated('Last year', '2025-01-01')];
  for (const event_id of ids)
    await backend.insert('event_rsvps', { event_id, user_id: guest.id, status: 'going' });
  const received = async () =>
    await backend.sql(
      'select type, event_id from notifications where recipient_id = $1 order by created_at',
      [guest.id],
    );
  const seen = async () => (await guest.client.from('profiles').select('id').eq('id', host.id)).data?.length;
  const states = async () =>
    (
      await backend.sql('select status from events where author_id = $1 order by event_date desc', [host.id])
    ).map(({ status }) => status);

  // Clients can't change the deletion columns directly.
  await change(host, { deleted_at: new Date(), deletion_requested_at: new Date() });
  expect([await seen(), await states()]).toEqual([1, ['published', 'published']]);
  const call = async (name: string) => (await host.client.rpc(name, { p_user_id: host.id })).data;
  expect([await call('request_deletion'), await call('request_deletion')]).toEqual([true, true]);
  // A user with a pending deletion can't send messages: the recipient could neither find nor block them.
  const rude = { sender_id: host.id, recipient_id: guest.id, body: 'I know where you live' };
  expect((await host.client.from('messages').insert(rude)).error?.message).toMatch(/is being deleted/);
  await change(host, { deleted_at: null, deletion_requested_at: null });
  expect([await seen(), await states()]).toEqual([0, ['cancelled', 'published']]);
  // Deletion was requested twice, but the guest is told once, and only about the event that still
  // lies ahead.
  expect(await received()).toEqual([{ type: 'event_cancelled', event_id: ids[0] }]);
  // The daily run may use an outdated list. Requesting deletion again restarts the seven days.
  const daily = { p_user_id: host.id, p_if_due: true };
  // With p_if_due the function erases only an account whose waiting time is over, and returns
  // false otherwise. It is called once right after the request and once after the user has decided
  // to stay, as a daily run with an old list would do.
  const erased = async () => (await (await backend.service()).rpc('erase_account', daily)).data;
  expect(await erased()).toBe(false);
  expect(await call('keep_account')).toBe(true);
  expect(await erased()).toBe(false);
  expect([await seen(), await states()]).toEqual([1, ['published', 'published']]);
  // The news of the return replaces the cancellation instead of joining it, so the guest is left
  // with one notification that is still true. Cancelling the event for real then replaces it once
  // more.
  expect(await received()).toEqual([{ type: 'event_back', event_id: ids[0] }]);
  const cancellation = { p_event_id: ids[0], p_caller_id: host.id };
  await host.client.rpc('cancel_event', cancellation).throwOnError();
  expect(await received()).toEqual([{ type: 'event_cancelled', event_id: ids[0] }]);

  await host.client.rpc('follow_user', { p_follower_id: host.id, p_following_id: guest.id });
  await host.client.rpc('send_notification', { p_type: 'follow', p_subject_id: guest.id });
  expect((await received()).at(-1).type).toBe('follow');
  await (await backend.service()).rpc('erase_account', { p_user_id: host.id });
  // Erasing without the condition happens at once. The cancellation must outlive the host, because
  // the guest still needs it, while the notification about the follow disappears with the person.
  const left = (await received()).map(({ type }) => type);
  expect(left).toContain('event_cancelled');
  expect(left).not.toContain('follow');
});

test('counts a referral once per account and never for oneself', async () => {
  const fresh = await person('fresh');
  // The stored codes are in capitals and the id is in lower case, so this also shows that case is
  // ignored. Claiming one's own code fails without using up the single claim, the first other code
  // counts, and everything after it is refused.
  const claim = async (of: Person) =>
    (await fresh.client.rpc('claim_referral', { p_code: of.id.slice(0, 8) })).data;
  expect([await claim(fresh), await claim(ada), await claim(ada), await claim(ben)]).toEqual([
    false,
    true,
    false,
    false,
  ]);
  expect([(await profile(ada)).referral_count, (await profile(ben)).referral_count]).toEqual([1, 0]);
});

describe('logs and reports', () => {
  test.each([
    ['client_errors', { label: 'crash' }],
    ['security_logs', { event_type: 'sign_in' }],
    ['analytics_events', { event: 'open' }],
  ])("%s are append-only and always use the caller's id", async (table, row) => {
    // Guests may write entries without a user, and users entries with their own id. Any other id
    // is refused, for guests as well, so nobody can put entries in another user's name.
    const add = async (client: Person['client'], user_id: string | null) =>
      (await client.from(table).insert({ ...row, user_id })).error?.code;
    expect(await add(backend.guest(), null)).toBeUndefined();
    expect(await add(ada.client, ada.id)).toBeUndefined();
    expect(await add(ada.client, ben.id)).toBe('42501');
    expect(await add(backend.guest(), ben.id)).toBe('42501');
    await ada.client.from(table).delete().eq('user_id', ada.id);
    await admin.client.from(table).update({ platform: 'x' }).eq('user_id', ada.id);
    expect((await ada.client.from(table).select('id')).data).toEqual([]);
    // Two entries remain, the guest's and Ada's. This proves at once that the deletion by the
    // owner and the update by the admin didn't remove anything, and that the refused entries
    // weren't stored.
    expect((await admin.client.from(table).select('user_id')).data).toHaveLength(2);
  });

  test('five reports hide an event until an admin decides', async () => {
    const event = await addEvent(ben, 'Dubious');
    const visible = async () =>
      (await backend.guest().from('events').select('id').eq('id', event)).data?.length;
    const crowd = await Promise.all([1, 2, 3, 4, 5].map((n) => person(`critic_${n}`)));
    await backend.sql(
      `update profiles set created_at = created_at - interval '4 days' where username like 'critic%'`,
    );
    const complain = (who: Person) =>
      who.client.rpc('submit_report', {
        p_reporter_id: who.id,
        p_target_id: event,
        p_target_type: 'event',
        p_reason: 'spam',
      });
    // One person reports five times and always gets a positive answer, but it counts as one report
    // and the event stays visible. With the other four people, five different users have reported
    // it, and it disappears.
    for (let again = 0; again < 5; again++) expect((await complain(crowd[0])).data).toBe(true);
    expect(await visible()).toBe(1);
    await Promise.all(crowd.slice(1).map(complain));
    expect(await visible()).toBe(0);
    expect((await ben.client.from('reports').select('id')).data).toEqual([]);
    // The first reporter tries to withdraw the report by deleting it. The queue must still show
    // five afterwards.
    await crowd[0].client.from('reports').delete().eq('reporter_id', crowd[0].id);

    const queue = async () =>
      ((await admin.client.rpc('get_moderation_queue')).data as any[]).map((row) => [
        row.content_id,
        row.reports,
      ]);
    expect(await queue()).toEqual([[event, 5]]);
    const decide = (p_type: string, p_action: string) =>
      admin.client.rpc('moderate_content', { p_type, p_id: event, p_action });
    // An unknown action and an unknown type are both refused before the valid decision is made.
    // Restoring then empties the queue and makes the event visible again.
    expect((await decide('event', 'erase')).error?.message).toContain('invalid input');
    expect((await decide('profiles', 'remove')).error?.message).toContain('invalid input');
    expect((await decide('event', 'restore')).data).toBe(true);
    expect([await queue(), await visible()]).toEqual([[], 1]);
  });

  test('a council vote requires a stored score of 500 and counts once', async () => {
    const [{ id }] = await backend.sql(
      `insert into governance_proposals (title) values ('More jazz') returning id`,
    );
    const vote = (who: Person) =>
      who.client
        .from('governance_votes')
        .insert({ user_id: who.id, proposal_id: id, vote: 'yes', weight: 9999 });
    // Half a point below the limit must not be rounded up to it. With exactly 500 the vote is
    // accepted, and the stored weight is that score and not the 9999 sent by the client.
    await backend.sql('update profiles set vibe_score = 499.5 where id = $1', [ada.id]);
    expect((await vote(ada)).error?.message).toBe('Insufficient Voru Score to enter the Royal Council.');
    await backend.sql('update profiles set vibe_score = 500 where id = $1', [ada.id]);
    expect((await vote(ada)).error).toBeNull();
    expect((await vote(ada)).error?.code).toBe('23505');
    expect((await backend.sql('select weight::integer from governance_votes'))[0].weight).toBe(500);
    expect((await ada.client.from('governance_proposals').insert({ title: 'Mine' })).error?.code).toBe(
      '42501',
    );
  });
});

test('scheduled jobs end expired rows and send each reminder once', async () => {
  const guest = await person('forgetful');
  const event = await addEvent(ada, 'Sunset');
  await backend.sql(
    `insert into event_reminders (user_id, event_id, remind_at) values ($1, $2, now() - interval '1 minute')`,
    [guest.id, event],
  );
  await guest.client.from('live_checkins').insert({ event_id: event, user_id: guest.id });
  await backend.sql(`update live_checkins set expires_at = now() - interval '1 second' where user_id = $1`, [
    guest.id,
  ]);
  await backend.sql(
    `update profiles set is_online = true, is_beacon_active = true,
       beacon_expires_at = now() - interval '1 second' where id = $1`,
    [guest.id],
  );
  const awake = await person('awake');
  // Both users send a heartbeat first, so that each has an entry. The guest's is then moved eleven
  // minutes back, which makes the job treat them as gone, while the other user has to stay online.
  for (const { client } of [guest, awake]) await client.rpc('stay_online');
  await backend.sql(`update app.heartbeats set seen_at = now() - interval '11 minutes' where user_id = $1`, [
    guest.id,
  ]);
  const service = await backend.service();
  // Three runs at the same time and a fourth afterwards must produce one reminder. A job that
  // reads the due reminders before marking them could send the same one several times here.
  await Promise.all([1, 2, 3].map(() => service.rpc('run_jobs')));
  expect((await service.rpc('run_jobs')).error).toBeNull();
  expect(await profile(guest)).toMatchObject({
    is_online: false,
    last_seen: expect.any(Date),
    is_beacon_active: false,
  });
  expect((await profile(awake)).is_online).toBe(true);
  // The guest's visit expired a second ago, so the job has to end it and lower the event's count
  // as well.
  expect((await backend.sql('select here_count from events where id = $1', [event]))[0].here_count).toBe(0);
  const notices = await guest.client.from('notifications').select('type, body');
  expect(notices.data).toEqual([{ type: 'event_day', body: expect.stringContaining('Sunset') }]);
});

test('private channels are open only to the users in their name', async () => {
  const [pal, foe] = await Promise.all(['pal', 'foe'].map((name) => person(name)));
  await block(foe, ada);
  for (const otherUser of [pal, foe]) {
    // This conversation is accepted, whereas the stranger's message below is still a request. Only
    // an accepted one opens the shared channel, so writing a first message gives no access to it.
    const message = { sender_id: ada.id, recipient_id: otherUser.id, body: 'Hi', request_accepted: true };
    await backend.insert('messages', message);
  }
  const stranger = await person('stranger');
  await backend.insert('messages', { sender_id: stranger.id, recipient_id: ada.id, body: 'Hi' });
  const event = await addEvent(ada);
  // Sorts the two ids before joining them, so both people arrive at the same channel name whoever
  // opens it.
  const pair = (user: Person, otherUser: Person) => [user.id, otherUser.id].sort().join('_');
  // Asks the database what a user with these claims may do on a channel and turns the answer into
  // a short text. Without a person it asks as a guest. An empty list of rights to send becomes the
  // word nothing.
  const rights = async (topic: string, who?: Person) => {
    const claims = JSON.stringify(who ? { sub: who.id, role: 'authenticated' } : { role: 'anon' });
    const [row] = await backend.sql('select * from realtime.topic_rights($1, $2, $3)', [
      topic,
      who ? 'authenticated' : 'anon',
      claims,
    ]);
    return `${row.receives.length ? 'hears' : 'deaf'}, sends ${row.sends.join(' ') || 'nothing'}`;
  };
  // The blocked pair is closed to both sides, also to the one who did the blocking. A name that
  // contains the user's id but isn't a proper pair opens nothing, and an event's chat can be heard
  // by guests but lets only signed-in users show their presence.
  const cases: [string, Person | undefined, string][] = [
    [`dm_fast_${pair(ada, pal)}`, ada, 'hears, sends broadcast'],
    [`dm_fast_${pair(ada, pal)}`, pal, 'hears, sends broadcast'],
    [`dm_fast_${pair(ada, pal)}`, stranger, 'deaf, sends nothing'],
    [`dm_fast_${pair(ada, stranger)}`, stranger, 'deaf, sends nothing'], // message request not accepted yet
    [`dm_fast_${pair(ada, pal)}`, foe, 'deaf, sends nothing'],
    [`dm_fast_${pair(ada, pal)}`, undefined, 'deaf, sends nothing'],
    [`dm_fast_${pair(ada, foe)}`, ada, 'deaf, sends nothing'],
    [`dm_fast_${pair(ada, foe)}`, foe, 'deaf, sends nothing'],
    [`dm_fast_${ada.id}_or_anybody`, ada, 'deaf, sends nothing'],
    [`typing_${ada.id}`, pal, 'deaf, sends nothing'],
    [`event_chat:${event}`, pal, 'hears, sends presence'],
    [`event_chat:${event}`, undefined, 'hears, sends nothing'],
    ['anything', ada, 'deaf, sends nothing'],
  ];
  for (const [topic, who, expected] of cases)
    expect([topic, await rights(topic, who)]).toEqual([topic, expected]);
});

test('an erased account leaves no trace in any table', async () => {
  const erasedUser = await person('gone');
  const event = await addEvent(erasedUser);
  await Promise.all([follow(erasedUser, ada), follow(ben, erasedUser)]);
  await erasedUser.client.rpc('create_crew', { p_name: 'Last crew' });
  await erasedUser.client.from('live_checkins').insert({ event_id: event, user_id: erasedUser.id });
  await erasedUser.client.from('analytics_events').insert({ event: 'open', user_id: erasedUser.id });
  // Player cards that others created for the erased user must not be claimable by someone else.
  const party = await addEvent(ada);
  const about = {
    full_name: 'Left Behind',
    date_of_birth: '1999-09-09',
    created_by: ada.id,
    user_id: erasedUser.id,
  };
  const player_id = await backend.insert('players', about);
  // The same player card is used at the erased user's own event and at Ada's. The first goes with
  // the event, but the second belongs to someone else, so there the name and the id have to be
  // removed from the row.
  for (const event_id of [party, event])
    await backend.insert('sport_athletes', { event_id, player_id, user_id: erasedUser.id, name: 'Number 9' });
  await backend.insert('event_guests', {
    event_id: party,
    player_id,
    user_id: erasedUser.id,
    guest_name: 'Left Behind',
  });
  // The squad is a JSON list within another user's row, where no foreign key can remove the entry.
  // The erased user must vanish from it with the name, while Ben's entry stays.
  const squad = [{ id: erasedUser.id, name: 'Left Behind' }, { id: ben.id }];
  const team = await backend.insert('sport_teams', {
    ...{ event_id: party, name: 'Sundowners', players: JSON.stringify(squad) },
  });
  const award = { event_id: party, recipient_user_id: erasedUser.id, recipient_name: 'Left Behind' };
  await backend.insert('event_awards', { ...award, is_published: true });
  await ben.client
    .from('reports')
    .insert({ reporter_id: ben.id, target_id: erasedUser.id, target_type: 'user', reason: 'Spam' });
  const gift = {
    sender_id: ada.id,
    host_id: erasedUser.id,
    event_id: event,
    gift_id: event,
    coins: 1,
    diamonds: 1,
  };
  await backend.insert('app.gifts', { id: crypto.randomUUID(), ...gift });
  await change(erasedUser, { is_discoverable: false });
  await ben.client.rpc('shown_profile', { p_username: 'gone' });
  // The period for reviewing reports has passed.
  await backend.sql(`update profiles set deletion_requested_at = now() - interval '8 days' where id = $1`, [
    erasedUser.id,
  ]);
  const erased = await (await backend.service()).rpc('erase_account', { p_user_id: erasedUser.id });
  expect(erased.error).toBeNull();
  await backend.sql('delete from app.broadcast_queue'); // emptied every second in production
  // Takes the tables from the database's own catalogue, so a table added later is searched without
  // changing this test. It includes the accounts and the internal tables.
  const tables = await backend.sql(
    `select format('%I.%I', schemaname, tablename) as name from pg_tables where schemaname in ('public', 'app', 'auth')`,
  );
  // If the query returned no tables, the loop would check nothing and the test would pass. The
  // lower limit rules that out.
  expect(tables.length).toBeGreaterThan(100);
  for (const { name } of tables) {
    // Turns each row into text and searches it for the id and for the name, which also finds
    // values within JSON or lists. The names were quoted by the query above, so they can be put
    // into the statement. The patterns form one array parameter, hence the nested brackets.
    const left = await backend.sql(`select t::text from ${name} t where t::text like any ($1)`, [
      [`%${erasedUser.id}%`, '%Left Behind%'],
    ]);
    expect([name, left]).toEqual([name, []]);
  }
  expect(await backend.sql('select players from sport_teams where id = $1', [team])).toEqual([
    { players: [{ id: ben.id }] },
  ]);
});

test('a deleted account is removed from follower counts', async () => {
  const [leavingUser, stays, ...followed] = await Promise.all(
    ['leaver', 'stays', 'followed_a', 'followed_b'].map((name) => backend.person(name)),
  );
  for (const user of followed) {
    // Both users follow each of the two people, and these follow the leaving one back. Erasing
    // thus has to handle follows in both directions, and each count must fall from 2 to 1 because
    // of the user who stays.
    await backend.insert('follows', { follower_id: leavingUser.id, following_id: user.id });
    await backend.insert('follows', { follower_id: stays.id, following_id: user.id });
    await backend.insert('follows', { follower_id: user.id, following_id: leavingUser.id });
  }
  const counts = () =>
    backend.sql('select followers_count as n from profiles where id = any ($1)', [
      followed.map((user) => user.id),
    ]);
  expect(await counts()).toEqual([{ n: 2 }, { n: 2 }]);
  await backend.sql('select erase_account($1)', [leavingUser.id]);
  expect(await counts()).toEqual([{ n: 1 }, { n: 1 }]);
});

test("a founder's crew passes to the longest member, or is deleted if empty", async () => {
  const [founder, hidden, second, third] = await Promise.all(
    ['crew_founder', 'crew_hidden', 'crew_second', 'crew_third'].map((name) => backend.person(name)),
  );
  // The hidden member joins first and would be next in line by time alone. Making them the owner
  // would expose them, so the crew has to go to the second one.
  await change(hidden, { identity_mode: 'ghost' });
  const found = async (p_name: string) => (await founder.client.rpc('create_crew', { p_name })).data!.id;
  const [crew_id, empty] = [await found('Sunday braai'), await found('Just me')];
  for (const { id: user_id } of [hidden, second, third])
    await backend.insert('crew_members', { crew_id, user_id });
  await backend.sql('select erase_account($1)', [founder.id]);
  const left = 'select owner_id from crews where id = any ($1)';
  // Only one row comes back, because the crew without other members is deleted. In the other, the
  // hidden member keeps their place and only the role of the second one changes.
  expect(await backend.sql(left, [[crew_id, empty]])).toEqual([{ owner_id: second.id }]);
  const members = 'select user_id, role from crew_members where crew_id = $1 order by joined_at';
  expect(await backend.sql(members, [crew_id])).toEqual([
    { user_id: hidden.id, role: 'member' },
    { user_id: second.id, role: 'owner' },
    { user_id: third.id, role: 'member' },
  ]);
});

test("a founder's club passes to the longest public member, or is deleted", async () => {
  const names = ['club_founder', 'club_child', 'club_hidden', 'club_second', 'club_third'];
  const [founder, child, hidden, second, third] = await Promise.all(
    names.map((name) => backend.person(name)),
  );
  // Sets the age of fifteen by SQL. This member joined first but is too young to take over a club,
  // and the next one can't be found by others, so the third in line becomes the owner.
  await backend.sql(`update profiles set birth_date = now() - interval '15 years' where id = $1`, [child.id]);
  await change(hidden, { is_discoverable: false });
  const found = async (name: string, members: Person[]) => {
    const club_id = await backend.insert('clubs', {
      ...{ owner_id: founder.id, name, contact_email: 'me@example.com' },
    });
    for (const { id } of members) await backend.insert('club_memberships', { club_id, user_id: id });
    return club_id;
  };
  const club = await found('Orlando Sundowners', [child, hidden, second, third]);
  // This club has members, but none who can take it over, so it must be deleted like an empty one.
  const young = await found('Under 16', [child, hidden]);
  const event_id = await addEvent(third);
  await backend.insert('sport_teams', { event_id, club_id: club, name: 'Sundowners' });
  await backend.sql('select erase_account($1)', [founder.id]);
  // The contact address was the founder's and must not remain under a new owner. The four members
  // are still counted, and the team at an event keeps its link to the club.
  expect(
    await backend.sql('select id, owner_id, contact_email, members_count from clubs where id = any ($1)', [
      [club, young],
    ]),
  ).toEqual([{ id: club, owner_id: second.id, contact_email: null, members_count: 4 }]);
  expect(
    await backend.sql(`select user_id from club_memberships where club_id = $1 and role = 'owner'`, [club]),
  ).toEqual([{ user_id: second.id }]);
  expect(await backend.sql('select club_id from sport_teams where event_id = $1', [event_id])).toEqual([
    { club_id: club },
  ]);
  // Shows that the new owner really has the rights to the club: the update must return the changed
  // row, which it wouldn't if only the visible owner had been exchanged.
  const edited = await second.client.from('clubs').update({ bio: 'On we go' }).eq('id', club).select('bio');
  expect(edited.data).toEqual([{ bio: 'On we go' }]);
});

test("the platform can list the account that keeps deleted hosts' large events", async () => {
  const host = await person('large_host');
  const id = await addEvent(host, 'Festival');
  await backend.sql('update events set vibe_count = 2000 where id = $1', [id]);
  await backend.sql('select app.detach_large_events($1)', [host.id]);
  expect(
    await backend.sql(
      `select confirmation_token, recovery_token, email_change_token_new, email_change from auth.users where id = app.nil_uuid()`,
    ),
  ).toEqual([{ confirmation_token: '', recovery_token: '', email_change_token_new: '', email_change: '' }]);
  // The call does a part of the outstanding work and returns whether more is left, so it is
  // repeated until nothing is. The loop needs no body.
  while ((await backend.sql('select catch_up() as more'))[0].more);
});

test("a founder's league passes to the elected official, else the first voter", async () => {
  const [founder, keeper, head, hidden, voter] = await Promise.all(
    ['league_founder', 'log_keeper', 'head_organiser', 'hidden_voter', 'first_voter'].map((name) =>
      backend.person(name),
    ),
  );
  await change(hidden, { is_discoverable: false });
  const league = (name: string) => backend.insert('competitions', { name, organizer_id: founder.id });
  const [elected, voted, empty] = [
    await league('Kasi League'),
    await league('Sunday Cup'),
    await league('Just me'),
  ];
  // The founder's successor is the head organiser, even though the log keeper was entered first.
  // The role decides here and not the order.
  for (const [role, { id: user_id }] of [
    ['log_keeper', keeper],
    ['head_organizer', head],
  ] as const)
    await backend.insert('tournament_officials', { competition_id: elected, role, user_id });
  // Three clubs vote, in the order founder, hidden user, voter. The founder is leaving and the
  // second owner can't be discovered, so the third is the first voter who can take over. The
  // league without officials or votes is deleted.
  for (const owner of [founder, hidden, voter]) {
    const voter_club_id = await backend.insert('clubs', { owner_id: owner.id, name: 'Rovers' });
    const vote = { role: 'log_keeper', candidate_id: hidden.id, voter_club_id };
    await backend.insert('tournament_role_votes', { competition_id: voted, ...vote });
  }
  await backend.sql('select erase_account($1)', [founder.id]);
  const left = await backend.sql('select id, organizer_id from competitions where id = any ($1)', [
    [elected, voted, empty],
  ]);
  expect(new Map(left.map((user) => [user.id, user.organizer_id]))).toEqual(
    new Map([
      [elected, head.id],
      [voted, voter.id],
    ]),
  );
  // Adding a matchday to the league is something its organiser does, so a successful insert
  // confirms that the rights have moved along with the name.
  const night = { author_id: head.id, title: 'Matchday 7', competition_id: elected };
  expect((await head.client.from('events').insert(night)).error).toBeNull();
});

test("a co-host's updates and scores outlive their account", async () => {
  const [host, cohost] = await Promise.all(['main_host', 'gone_cohost'].map((name) => backend.person(name)));
  const event_id = await addEvent(host);
  // The co-host posts through their own client, and this role is what permits it. The three
  // results are checked before the account is erased, since missing posts would make the later
  // checks meaningless.
  await backend.insert('event_roles', { event_id, user_id: cohost.id, role: 'co_host' });
  const participant_id = await backend.insert('event_teams', { event_id, name: 'Coders' });
  const match_id = await backend.insert('sport_matches', { event_id });
  const postResponses = [
    await cohost.client
      .from('event_updates')
      .insert({ event_id, author_id: cohost.id, message: 'Use gate B', update_type: 'change' }),
    await cohost.client
      .from('event_judge_scores')
      .insert({ event_id, judge_id: cohost.id, participant_id, category: 'Idea', score: 9 }),
    await cohost.client
      .from('sport_live_commentary')
      .insert({ event_id, match_id, author_id: cohost.id, text: 'What a save' }),
  ];
  expect(postResponses.map(({ error }) => error)).toEqual([null, null, null]);
  await backend.sql('select erase_account($1)', [cohost.id]);
  // The update passes to the main host and is shown under that name. The score still counts, with
  // 9 giving 90 percent, but the judge's name becomes a neutral word.
  expect((await backend.guest().rpc('updates_at', { p_event_id: event_id })).data).toMatchObject([
    { message: 'Use gate B', profiles: { username: 'main_host' } },
  ]);
  expect((await backend.guest().rpc('team_scores', { p_event_id: event_id })).data).toMatchObject([
    { team_id: participant_id, judged: 1, percent: 90 },
  ]);
  expect(await backend.sql('select text from sport_live_commentary where match_id = $1', [match_id])).toEqual(
    [{ text: 'What a save' }],
  );
  expect(
    await backend.sql('select judge_name from event_judge_scores where event_id = $1', [event_id]),
  ).toEqual([{ judge_name: 'Judge' }]);
});

test('a host can delete the account while a guest changes an RSVP', async () => {
  const [host, visitor] = await Promise.all(
    ['leaving_host', 'slow_guest'].map((name) => backend.person(name)),
  );
  const event = await addEvent(host);
  await backend.insert('event_rsvps', { event_id: event, user_id: visitor.id, status: 'going' });
  // One transaction locks the RSVP first and the event only after the deletion has started.
  const answered = backend.sql(`select from event_rsvps where event_id = '${event}' for update;
    select pg_sleep(0.6);
    update event_rsvps set status = 'maybe' where event_id = '${event}'`);
  // The first query was started without waiting for it and holds its lock for 0.6 seconds. This
  // pause lets it take the lock before the deletion begins, so the two overlap. If they took their
  // locks in opposite orders, each would wait for the other and PostgreSQL would end one of them
  // with an error.
  await backend.sql('select pg_sleep(0.2)');
  const erased = backend.sql('select erase_account($1) as done', [host.id]);
  await answered;
  expect(await erased).toEqual([{ done: true }]);
});

test.each([
  [100, 'at once'],
  [400, 'at once'],
  [400, 'while they are told of another day'],
])('%i guests get only the cancellation when the host erases the account %s', async (guests, when) => {
  // The three runs share one database, so the usernames need a different ending each time. The
  // number of guests alone isn't enough, because 400 occurs twice; the length of the text, 7 or
  // 34, tells these two apart.
  const [host, visitor] = await Promise.all(
    ['sudden_host', 'expectant_visitor'].map((name) => backend.person(`${name}_${guests}_${when.length}`)),
  );
  const event = await addEvent(host);
  await backend.insert('event_rsvps', { event_id: event, user_id: visitor.id, status: 'going' });
  const [dj, driver, rider, reminded, waitingGuest] = await Promise.all(
    ['dj', 'driver', 'rider', 'reminded', 'waiting'].map((name) =>
      backend.person(`${name}_${guests}_${when.length}`),
    ),
  );
  await backend.insert('follows', { follower_id: dj.id, following_id: host.id });
  await backend.insert('event_guests', { event_id: event, user_id: dj.id, role: 'dj', added_by: host.id });
  await backend.insert('event_reminders', {
    event_id: event,
    user_id: reminded.id,
    remind_at: '2099-01-01',
  });
  await backend.insert('event_waitlist', { event_id: event, user_id: waitingGuest.id });
  // Two lifts cover both sides: in the first the visitor rides with another guest, and in the
  // second a guest rides with the host who is leaving. Driver and passenger lose the lift for
  // different reasons but should hear of the cancellation alone.
  for (const [driver_id, rider_id] of [
    [driver.id, visitor.id],
    [host.id, rider.id],
  ]) {
    const lift = { event_id: event, driver_id, seats_available: 3, departure_area: 'CBD' };
    const carpool_id = await backend.insert('event_carpools', lift);
    const seat = { event_id: event, carpool_id, rider_id, status: 'accepted' };
    await backend.insert('event_carpool_requests', seat);
  }
  // Moves the event to another day, which by itself gives the guests something to be told. That
  // news is outdated as soon as the host leaves and must not be what they end up with.
  await backend.sql('update events set vibe_count = $2, event_date = current_date + 3 where id = $1', [
    event,
    guests,
  ]);
  const catchUp = async () => {
    while ((await backend.sql('select catch_up() as more'))[0].more);
  };
  // One transaction, so that the notifications are still being sent when the host leaves.
  const telling = when !== 'at once' && backend.sql('select catch_up(); select pg_sleep(0.6)');
  if (telling) await backend.sql('select pg_sleep(0.2)');
  await backend.sql('select erase_account($1)', [host.id]);
  // In the runs without overlap this is false, and waiting for it does nothing. In the third it
  // waits for the transaction that was sending the earlier news, so that the remaining work is
  // complete before the results are read.
  await telling;
  await catchUp();
  const received = ({ id }: Person) =>
    backend
      .sql('select type from notifications where recipient_id = $1', [id])
      .then((rows) => rows.map(({ type }) => type));
  // Each of the six people is connected to the event in a different way and must have exactly one
  // notification. The visitor has both an RSVP and a seat in a car and still gets a single one.
  expect(await Promise.all([visitor, dj, driver, rider, reminded, waitingGuest].map(received))).toEqual(
    Array(6).fill(['event_cancelled']),
  );
});

test('erasing a popular host hides their events at once and notifies guests later', async () => {
  const [host, visitor, busy] = await Promise.all(
    ['host_of_thousands', 'visitor_of_many', 'busy_visitor'].map((name) => backend.person(name)),
  );
  const event = await addEvent(host);
  const about = { event_id: event, user_id: visitor.id };
  await backend.insert('event_rsvps', { ...about, status: 'going' });
  await backend.insert('event_rsvps', { event_id: event, user_id: busy.id, status: 'going' });
  await backend.insert('live_checkins', about);
  // With this many interested people, the guests are no longer dealt with during the deletion
  // itself. The description is a text written by the host, which allows the check below that their
  // words are gone from the row.
  await backend.sql(
    `update events set vibe_count = 5000, description = 'My own garden', event_date = current_date + 3 where id = $1`,
    [event],
  );
  const received = async () =>
    (await backend.sql('select type from notifications where recipient_id = $1', [visitor.id])).map(
      ({ type }) => type,
    );
  const catchUp = async () => (await backend.sql('select catch_up() as more'))[0].more as boolean;
  expect(await backend.sql('select erase_account($1) as done', [host.id])).toEqual([{ done: true }]);

  expect((await visitor.client.from('events').select('id').eq('id', event)).data).toEqual([]);
  // The event's row may still exist while its guests wait for their notification, but it must
  // contain neither the description nor the host's id. Both are searched for in the text of the
  // whole row.
  expect(
    await backend.sql(`select from events e where e.id = $1 and e::text ~ ('garden|' || $2)`, [
      event,
      host.id,
    ]),
  ).toEqual([]);
  // Nothing has been sent yet, which shows that the deletion didn't wait for the guests.
  expect(await received()).toEqual([]);
  // The server runs the same job every second, and concurrent calls do nothing.
  while (!(await received()).length) await catchUp();
  expect(await received()).toEqual(['event_cancelled']);

  // A locked RSVP is skipped until the next run.
  const response = backend.sql(
    `select from event_rsvps where user_id = '${busy.id}' for update; select pg_sleep(1.5)`,
  );
  await backend.sql('select pg_sleep(0.2)');
  const left = () => backend.sql('select user_id from event_rsvps where event_id = $1', [event]);
  // Works until one RSVP is left, the one locked by the other query. The next call must then still
  // report outstanding work: if it returned false, the locked guest would be forgotten and never
  // told.
  while ((await left()).length > 1) await catchUp();
  expect(await catchUp()).toBe(true);
  expect(await left()).toEqual([{ user_id: busy.id }]);
  await response;
  // The lock has been released by now, so the rest can be completed and the event's row deleted.
  // The visitor's record of having been there remains, even though the event is gone.
  while (await catchUp());
  expect(await backend.sql('select from events where id = $1', [event])).toEqual([]);
  const nights = await visitor.client.rpc('my_touchdowns');
  expect(nights.data).toHaveLength(1);
});

test('no function updates or deletes without a condition, which hosted Supabase rejects', async () => {
  // Searches the source of each function for an update or deletion that reaches its semicolon
  // without the word where. The statement "update public.a set b = 1;" would be reported, and the
  // same one with a condition wouldn't. The raw string passes the backslashes on to PostgreSQL,
  // whose \m and \M mark the beginning and end of a word.
  const careless = await backend.sql(String.raw`
    select proname from pg_proc where pronamespace in ('app'::regnamespace, 'public'::regnamespace)
      and prosrc ~* '(delete\s+from|update)\s+\w+\.\w+((?!\mwhere\M)[^;])*;'`);
  expect(careless).toEqual([]);
});

test('every table has RLS, and guests can call only listed functions', async () => {
  expect(
    await backend.sql(
      `select relname from pg_class where relnamespace = 'public'::regnamespace and relkind in ('r', 'p') and not relrowsecurity`,
    ),
  ).toEqual([]);
  // PostgreSQL lets everyone run a new function unless that right is revoked, and this query
  // counts rights gained that way as well. A function that was left open by accident therefore
  // appears in the result and breaks the comparison.
  const open = await backend.sql(
    `select proname from pg_proc where pronamespace = 'public'::regnamespace and has_function_privilege('anon', oid, 'execute') order by 1`,
  );
  // The query sorts by name, so the list has to stay in alphabetical order. Adding a name here is
  // the deliberate step that opens a function to people who aren't signed in.
  expect(open.map((row) => row.proname)).toEqual([
    'age_limited_soon',
    'check_sign_up',
    'city_echoes',
    'coming_events',
    'drop_push_token',
    'event_category_counts',
    'event_counts',
    'event_crowd',
    'event_days',
    'event_echoes',
    'event_lifts',
    'event_lines',
    'event_missions',
    'event_photos',
    'event_places',
    'event_poll_results',
    'event_reaction_counts',
    'event_requests',
    'event_songs',
    'event_tonight',
    'events_by_time',
    'events_near_first',
    'find_events',
    'find_nearby_events',
    'find_popular_spots',
    'find_yolv_hotspots',
    'follow_list',
    'get_hot_event_ids',
    'get_rising_events',
    'global_stats',
    'happening_now',
    'listed_events',
    'map_events',
    'market_gigs',
    'market_offers',
    'match_pictures',
    'media_like_counts',
    'moments_at',
    'my_profile',
    'newest_captions',
    'newest_echoes',
    'newest_pictures',
    'next_date',
    'note_missions',
    'player_of',
    'player_ratings',
    'playlist_tracks',
    'popular_around',
    'prediction_tally',
    'profile_counts',
    'read_reel_comments',
    'record_event_view',
    'room_writers',
    'scout_events',
    'search_events_fts',
    'search_people',
    'search_top_players',
    'shown_profile',
    'team_scores',
    'ties_with',
    'upcoming_events',
    'updates_at',
    'username_taken',
    'watch_reels',
  ]);
});
