/*
 * Runs database tests in which guests, members and an admin call tables and functions through
 * their own clients, so that each call meets the permissions of its caller. Most tests write as
 * one person, ask as another, and then compare the answer with the stored row, which
 * readStoredProfile and backend.sql fetch independently of what clients may see. Ada, Ben and the
 * admin are shared by the whole file, so tests undo changes that could disturb others or create a
 * person of their own. The steps inside a test build on each other and can't be reordered.
 */
import type { Person } from '../../server/testing';
import { addEvent, block, unwrap } from './helpers';
import {
  ada,
  admin,
  BIRTHDAY_TODAY,
  backend,
  ben,
  follow,
  readStoredProfile,
  setUpPeople,
  updateProfile,
} from './peopleSetup';

setUpPeople();

describe('profiles', () => {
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
    // Postgres grants columns to a role, not to the owner of a row, so Ada is refused her own row
    // just like a guest. One forbidden column fails the whole query: 'id, email' is rejected
    // although id alone is readable.
    for (const client of [backend.guest(), ben.client, ada.client]) {
      const { data, error } = await client.from('profiles').select(columns).eq('id', ada.id);
      expect([data, error?.message]).toEqual([null, expect.stringContaining('permission denied')]);
    }
  });

  test('guests can read the fields of event cards, but not the presence', async () => {
    await updateProfile(ben, { city: 'Durban', bio: 'Loves jazz', interests: ['jazz'], gender: 'male' });
    await backend.sql(`update profiles set is_online = true, last_active_at = now() where id = $1`, [ben.id]);
    const guest = backend.guest();
    // Guests see only people who have published something, so without this event the guest's
    // searches for Ben below would come back empty for the wrong reason.
    await addEvent(backend, ben);
    // The embedded select follows the foreign key from events to profiles, and the column
    // permissions of profiles apply there too. Adding a hidden column to this list would make the
    // whole event query fail for guests.
    const card = 'profiles(id, username, display_name, avatar_url, is_verified, vibe_score)';
    const [event] = await unwrap(guest.from('events').select(card).eq('author_id', ben.id));
    expect(event.profiles).toMatchObject({ id: ben.id, username: 'ben' });
    // Each column is requested alone. A combined select would already fail if just one of them
    // were forbidden, and would say nothing about the rest.
    for (const column of ['is_online', 'city', 'gender', 'interests', 'bio', 'created_at'])
      expect((await guest.from('profiles').select(column)).error?.message).toContain('permission denied');
    // Later keys win in the spread, so { p_query: 'jazz' } replaces 'ben' and searches for a word
    // that occurs in Ben's bio and interests. throwOnError keeps a failed call from passing as
    // missing data.
    const find = async (client: Person['client'], more = {}) =>
      (await client.rpc('search_people', { p_query: 'ben', ...more }).throwOnError()).data;
    expect(await find(ada.client)).toMatchObject([{ is_online: true, city: 'Durban', gender: 'male' }]);
    // The guest gets the same row with neutral values instead of an error: is_online is false
    // although true is stored, and the personal fields are null.
    expect(await find(guest)).toMatchObject([
      { id: ben.id, username: 'ben', is_online: false, last_seen: null, city: null, gender: null, bio: null },
    ]);
    // Search filters don't reveal the hidden fields: otherwise a blocked user could sign out and try them.
    for (const more of [{ p_mode: 'online' }, { p_city: 'Durban' }, { p_query: 'jazz' }])
      expect(await find(guest, more)).toEqual([]);
    const isShownOnline = async (client: Person['client']) =>
      (await client.rpc('shown_profile', { p_user_id: ben.id }).throwOnError()).data[0].is_online;
    expect([await isShownOnline(ada.client), await isShownOnline(guest)]).toEqual([true, false]);
    // Empties the four fields written at the start, because later tests use Ben as well.
    await updateProfile(ben, { city: null, bio: null, interests: [], gender: null });
  });

  test('hides identity mode from all users and last activity from guests', async () => {
    // A filter or a sort order gives a value away without selecting it: whoever may ask for
    // identity_mode = 'ghost' learns who is a ghost from the ids returned. Postgres therefore also
    // demands the column permission in where and order by. The last two queries concern guests
    // only, since signed-in users may read last_seen.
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

  // Each row holds a label, the settings to write, the username, the expected username and bio,
  // and whether a lookup by username succeeds. A ghost opens by id under an alias of two
  // capitalized words but can't be found by the real name, which would connect the two. A
  // celebrity yields no row either way, hence undefined.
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
    const owner = await backend.person(name);
    await addEvent(backend, owner); // signed-out users see only authors
    await updateProfile(owner, { ...mode, bio: 'her words', last_seen: new Date().toISOString() });
    const read = async (client: Person['client'], by: object) =>
      (await client.rpc('shown_profile', by)).data![0];
    for (const client of [ben.client, backend.guest()]) {
      const profile = await read(client, { p_user_id: owner.id });
      // Without a row, profile stays undefined and equals the expectation for the celebrity;
      // otherwise the two fields are compared as a pair.
      expect(profile && [profile.username, profile.bio]).toEqual(expected);
      // The name is sent in capitals, so 'SHOWN' has to find 'shown': the lookup ignores case.
      expect(!!(await read(client, { p_username: name.toUpperCase() }))).toBe(isFound);
    }
    // A missing profile and a hidden last_seen both become null here, so one assertion fits all
    // three modes.
    expect((await read(backend.guest(), { p_user_id: owner.id }))?.last_seen ?? null).toBeNull();
  });

  test('only the owner can read the complete row', async () => {
    await updateProfile(ada, { email: 'ada@home.example', birth_date: '1999-04-02' });
    // my_profile takes no id: the session decides whose row comes back. This is how owners reach
    // columns that a direct select refuses them, while a guest, who has no row, gets an empty list
    // and no error.
    const own = await ada.client.rpc('my_profile').select('id, email, birth_date').maybeSingle();
    expect(own.data).toEqual({ id: ada.id, email: 'ada@home.example', birth_date: '1999-04-02' });
    expect((await backend.guest().rpc('my_profile')).data).toEqual([]);
  });

  // Values that users must not be able to give themselves. They travel together with a permitted
  // bio, and the write is expected to succeed, so the protected fields have to be dropped silently
  // and not refused.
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
  // There are two ways to write a profile, directly to the table and through the function. Both
  // need the same protection, because a client can choose either.
  test.each([
    ['a plain update', (who: Person, bio: string) => updateProfile(who, { ...loot, bio })],
    [
      'update_profile',
      (who: Person, bio: string) =>
        who.client.rpc('update_profile', { p_user_id: who.id, p_updates: { ...loot, bio } }),
    ],
  ])("%s can't change status, money or rights", async (way, write) => {
    const before = await readStoredProfile(ada);
    expect((await write(ada, way)).error).toBeNull();
    // The label of the run doubles as the bio, which proves that the write reached the row.
    // Comparing everything else with the earlier state covers all protected fields without listing
    // them again.
    expect(await readStoredProfile(ada)).toEqual({ ...before, bio: way });
  });

  test('a profile inserted by a client starts with default values', async () => {
    const cas = await backend.person('cas');
    const start = await readStoredProfile(cas);
    // Removes only the profile and leaves the account, so that the client can insert a row for its
    // own id.
    await backend.sql('delete from profiles where id = $1', [cas.id]);
    const { error } = await cas.client
      .from('profiles')
      .insert({ id: cas.id, username: 'cas', birth_year: 1990, ...loot });
    expect(error).toBeNull();
    // The timestamps are left out because the second row is created later than the first.
    // email_confirmed is overridden in the next line: a row inserted by a client has to count as
    // unconfirmed, whatever the sign-up had stored.
    const { created_at, updated_at, ...same } = start;
    expect(await readStoredProfile(cas)).toMatchObject({ ...same, email_confirmed: false });
  });

  test('creates the profile from valid sign-up data and ignores the rest', async () => {
    const dup = await backend.person('twin', {
      username: 'ADA',
      role: 'admin',
      vibe_score: 900,
      city: 'Durban',
      interests: ['music'],
    });
    // 'ADA' collides with 'ada' when case is ignored, so the account gets a generated name instead
    // of an error. An id starting with 1a2b3c4d gives raroz_1a2b3c4d and the referral code
    // 1A2B3C4D. City and interests are kept, role and score are not. The score is compared as a
    // string because it is read as a decimal with eight places.
    expect(await readStoredProfile(dup)).toMatchObject({
      username: `raroz_${dup.id.slice(0, 8)}`,
      role: null,
      vibe_score: '0.00000000',
      city: 'Durban',
      interests: ['music'],
      last_seen: null,
      email_confirmed: true,
      referral_code: dup.id.slice(0, 8).toUpperCase(),
    });
    // An unreadable birth date doesn't stop the sign-up either: the account is created and keeps
    // its username.
    expect(await readStoredProfile(await backend.person('odd', { birth_date: 'soon' }))).toMatchObject({
      username: 'odd',
    });
  });

  test('rejects users under 13 at sign-up and later', async () => {
    // January 1 makes the person twelve on every day of the current year. In 2025 this gives
    // 2013-01-01, so the test doesn't depend on the date it runs.
    const young = `${new Date().getFullYear() - 12}-01-01`;
    const { data, error } = await backend.guest().auth.signUp({
      email: 'kid@example.com',
      password: 'long enough',
      options: { data: { username: 'kid', birth_date: young } },
    });
    expect([data.user, !!error]).toEqual([null, true]);
    // The refusal must also undo the account itself, or the address would stay occupied by a user
    // without a profile.
    expect(await backend.sql(`select id from auth.users where email = 'kid@example.com'`)).toEqual([]);
    expect((await updateProfile(ada, { birth_date: young })).error?.message).toContain(
      'You must be 13 or older',
    );
    // The refused update leaves Ada's earlier birth date, in 1999, untouched.
    expect((await readStoredProfile(ada)).birth_date.getFullYear()).toBe(1999);
  });

  test("check_sign_up returns the database's errors before the account is created", async () => {
    const checkSignUp = async (p_data: object) =>
      (await backend.guest().rpc('check_sign_up', { p_data })).error;
    const young = `${new Date().getFullYear() - 12}-01-01`;
    expect((await checkSignUp({ username: 'kid', birth_date: young }))?.message).toContain(
      'You must be 13 or older',
    );
    expect(await checkSignUp({ username: 'grown', birth_date: '1990-01-01' })).toBeNull();
    // A taken username is no error here, which matches the sign-up itself: it replaces such a name
    // with a generated one.
    expect(await checkSignUp({ username: 'ada' })).toBeNull();
    // The check stores nothing, whether it passes or fails. A select without columns returns one
    // empty object per row, which is enough to tell whether rows exist.
    expect(await backend.sql(`select from profiles where username in ('kid', 'grown')`)).toEqual([]);
  });

  test('a heartbeat changes the profile only when the user comes online', async () => {
    const cleo = await backend.person('cleo');
    // xmin is a Postgres system column with the id of the transaction that wrote the current
    // version of the row. It changes with each update, even one that stores equal values, so it
    // exposes needless writes.
    const version = async () =>
      (await backend.sql('select xmin::text as version from profiles where id = $1', [cleo.id]))[0].version;
    // Counts the distinct row versions after the given update and two heartbeats. 1 means that no
    // heartbeat wrote to the profile, 2 that one did, and 3 that both did.
    const versions = async (values: Record<string, unknown>) => {
      await updateProfile(cleo, values);
      const seen = [await version()];
      for (let i = 0; i < 2; i++) {
        expect((await cleo.client.rpc('stay_online')).error).toBeNull();
        seen.push(await version());
      }
      return new Set(seen).size;
    };
    // Starting offline, the first heartbeat writes is_online and the second finds nothing to
    // change: versions a, b, b make 2.
    expect(await versions({ is_online: false })).toBe(2);
    expect((await readStoredProfile(cleo)).is_online).toBe(true);
    // Someone whose online status is hidden, by the setting or by celebrity mode without a beacon,
    // has nothing to write: a, a, a make 1.
    expect(await versions({ show_online: false })).toBe(1);
    expect(await versions({ show_online: true, identity_mode: 'celebrity' })).toBe(1);
    expect((await readStoredProfile(cleo)).is_online).toBe(false);
  });

  test('usernames are unique ignoring case, and wildcards are literal', async () => {
    const rename = (name: string) =>
      ben.client.rpc('update_username', { p_user_id: ben.id, p_username: name });
    // 23505 is the Postgres code for a violated unique constraint. 'Ada' runs into 'ada', although
    // the two differ in case.
    expect((await rename('Ada')).error?.code).toBe('23505');
    expect((await rename('no spaces')).error?.message).toContain('invalid input');
    const isTaken = async (name: string) =>
      (await backend.guest().rpc('username_taken', { p_username: name })).data;
    // In a LIKE pattern the underscore matches any single character, so 'a_a' would match 'ada'
    // and be reported as taken if it weren't escaped.
    expect([await isTaken('ADA'), await isTaken('a_a'), await isTaken('free')]).toEqual([true, false, false]);
  });

  test('stores the presence only while it may be shown', async () => {
    const now = new Date().toISOString();
    // Claims to be online each time and returns what was stored: the online status, and whether a
    // position is left. Only the first call sends a position, so the later ones show whether it
    // survives a change of settings. The last_seen sent along has to be dropped in every case.
    const savePresence = async (values: Record<string, unknown>) => {
      const row = { ...values, is_online: true, last_seen: now };
      expect((await updateProfile(ben, row)).error).toBeNull();
      const { is_online, last_seen, lat } = await readStoredProfile(ben);
      expect(last_seen).toBeNull();
      return [is_online, lat !== null];
    };
    const position = { lat: -26.2, lon: 28 };
    expect(await savePresence(position)).toEqual([true, true]);
    // Hiding the online status doesn't touch the position; the two are controlled separately.
    expect(await savePresence({ show_online: false })).toEqual([false, true]);
    const celebrity = { show_online: true, identity_mode: 'celebrity', is_beacon_active: true };
    // An active beacon lets even a celebrity appear online. Once it has expired, as in the next
    // step, both the online status and the position must go.
    expect(await savePresence(celebrity)).toEqual([true, true]);
    expect(await savePresence({ beacon_expires_at: '2020-01-01' })).toEqual([false, false]);
    // The activity is still recorded in last_active_at, a column that clients can't take from
    // last_seen, which stayed null throughout.
    expect((await readStoredProfile(ben)).last_active_at).not.toBeNull();
    await updateProfile(ben, { show_online: true, is_online: false, last_seen: now });
    await updateProfile(ben, { identity_mode: 'public', is_beacon_active: false, beacon_expires_at: null });
  });

  test.each([-150, 0, 20])(
    "corrects a beacon's duration if the phone's clock is %i minutes ahead",
    async (minutesAhead) => {
      // Gives a time as the phone's wrong clock would show it. With a clock 150 minutes behind, a
      // beacon of 60 minutes seems to have ended 90 minutes ago.
      const byPhone = (minutes: number) =>
        new Date(Date.now() + (minutesAhead + minutes) * 60_000).toISOString();
      // updated_at carries the phone's idea of now, so the duration can still be worked out. With
      // the clock 20 minutes ahead the two times lie 80 and 20 minutes in the future, and their
      // difference is 60.
      const lit = { is_beacon_active: true, beacon_expires_at: byPhone(60), updated_at: byPhone(0) };
      expect((await updateProfile(ben, lit)).error).toBeNull();
      const { beacon_expires_at } = await readStoredProfile(ben);
      // Rounding to minutes absorbs the moment that passes between the write and this check.
      expect(Math.round((beacon_expires_at.getTime() - Date.now()) / 60_000)).toBe(60);
      await updateProfile(ben, { is_beacon_active: false, beacon_expires_at: null });
    },
  );

  test('requires visible characters in names and trims texts', async () => {
    const gap = await backend.person('gap');
    // A name becomes a single line, with each run of white space reduced to one space. A bio keeps
    // its line breaks, but the ninety blank lines shrink to a single empty one and the end is
    // trimmed.
    await updateProfile(gap, {
      display_name: ' Gap\n\nyear ',
      bio: `First.\n${' \n'.repeat(90)}Last.\nEnd\n\n`,
    });
    expect(await readStoredProfile(gap)).toMatchObject({
      display_name: 'Gap year',
      bio: 'First.\n\nLast.\nEnd',
    });
    // Line breaks alone can exceed the limit: this text is refused for its length although
    // trimming would leave nothing of it.
    expect((await updateProfile(gap, { bio: '\n'.repeat(5000) })).error?.message).toContain(
      'at most 200 letters',
    );
    await updateProfile(gap, { display_name: '  ' });
    expect(await readStoredProfile(gap)).toMatchObject({ display_name: null });
  });

  test('moves a push token to the next account on the same phone', async () => {
    const token = 'ExponentPushToken[phone-1]';
    await updateProfile(ada, { push_token: token });
    // A token addresses a phone, not a person. If Ada's row kept it, her notifications would
    // appear on the phone that Ben now uses.
    await updateProfile(ben, { push_token: token });
    expect([(await readStoredProfile(ada)).push_token, (await readStoredProfile(ben)).push_token]).toEqual([
      null,
      token,
    ]);
    // One invalid push token makes the push service refuse the whole batch.
    for (const push_token of ['phone', 'ExponentPushToken[]', `${token} `])
      expect((await updateProfile(ada, { push_token })).error?.message).toContain('no address of a phone');
    // Another member can't delete the token, but the phone itself can after signing out.
    await ada.client.rpc('drop_push_token', { p_token: token });
    // A token that belongs to nobody here changes nothing. With the exact token the guest's call
    // further down succeeds: without a session, knowing the token is what identifies the phone.
    await backend.guest().rpc('drop_push_token', { p_token: 'phone-2' });
    expect((await readStoredProfile(ben)).push_token).toBe(token);
    await backend.guest().rpc('drop_push_token', { p_token: token });
    expect((await readStoredProfile(ben)).push_token).toBeNull();
  });

  test('a profile suspended by an admin stays suspended', async () => {
    const rude = await backend.person('rude');
    await backend.sql('select app.remove_person($1)', [rude.id]);
    // The suspended user tries both ways of writing to clear deleted_at. The replies are ignored,
    // because what counts is whether Ada can see the profile afterwards.
    await updateProfile(rude, { deleted_at: null });
    await rude.client.rpc('update_profile', { p_user_id: rude.id, p_updates: { deleted_at: null } });
    const seen = async () => (await ada.client.from('profiles').select('id').eq('id', rude.id)).data;
    expect(await seen()).toEqual([]);
    await backend.sql('select app.restore_person($1)', [rude.id]);
    expect(await seen()).toHaveLength(1);
  });
});

describe('blocks', () => {
  test('work in both directions and stay secret from the blocked user', async () => {
    // A birthday today puts both into the answer of birthdays_on, and the shared position below
    // brings them within each other's 5 km. Without this, some searches would be empty before the
    // block too and prove nothing.
    const [kim, lee] = await Promise.all(
      ['kim', 'lee'].map((name) => backend.person(name, { birth_date: BIRTHDAY_TODAY })),
    );
    const location = { lat: -33.9, lon: 18.4, is_online: true };
    await Promise.all([updateProfile(kim, location), updateProfile(lee, location)]);
    // Tells for each of four ways to discover people whether the other person appears, in the
    // order search, nearby, suggestions and birthdays. The id is looked for in the JSON text, so
    // the differing shapes of the answers don't matter.
    const canFind = async (who: Person, whom: Person) => {
      const responses = await Promise.all([
        who.client.rpc('search_people', { p_query: whom === kim ? 'kim' : 'lee' }),
        who.client.rpc('get_safe_nearby_ravazu', { u_lat: -33.9, u_lon: 18.4, radius_km: 5 }),
        who.client.rpc('suggested_follows', { p_user: who.id, p_limit: 100 }),
        who.client.rpc('birthdays_on'),
      ]);
      // Errors are checked first, because a failed call has no data and would look like a person
      // who can't be found.
      expect(responses.map((response) => response.error)).toEqual([null, null, null, null]);
      return responses.map((response) => JSON.stringify(response.data).includes(whom.id));
    };
    expect([await canFind(kim, lee), await canFind(lee, kim)].flat()).toEqual(Array(8).fill(true));
    await Promise.all([follow(kim, lee), follow(lee, kim)]);
    expect((await readStoredProfile(kim)).followers_count).toBe(1);
    await addEvent(backend, kim);
    const readActivity = async () => (await lee.client.from('activity_feed').select('action_type')).data;
    expect(await readActivity()).toEqual([{ action_type: 'new_event' }]);

    // Keeps three outcomes apart: [true] is a profile shown online, [false] one shown offline, and
    // [] no profile at all.
    const sees = async (who: Person, whom: Person) =>
      (await who.client.rpc('shown_profile', { p_user_id: whom.id })).data?.map(
        ({ is_online }: { is_online: boolean }) => is_online,
      );
    expect([await sees(kim, lee), await sees(lee, kim)]).toEqual([[true], [true]]);
    expect((await block(kim, lee)).error).toBeNull();
    // After blocking Lee, Kim can still open the profile to unblock him, but doesn't see his online status.
    expect([await sees(kim, lee), await sees(lee, kim)]).toEqual([[false], []]);
    // Lee gets an empty list and not an error, so nothing tells him that a block exists.
    expect((await lee.client.from('user_blocks').select('id')).data).toEqual([]);
    expect(await readActivity()).toEqual([]);
    // The block has also removed both follows, which lowers each count from 1 to 0.
    expect([
      (await readStoredProfile(kim)).followers_count,
      (await readStoredProfile(lee)).followers_count,
    ]).toEqual([0, 0]);
    expect([await canFind(kim, lee), await canFind(lee, kim)].flat()).toEqual(Array(8).fill(false));
    for (const [user, otherUser] of [
      [kim, lee],
      [lee, kim],
    ]) {
      // Both directions are tried, and the message is the same whether the caller is the blocker
      // or the blocked, so it doesn't reveal who blocked whom.
      const refused = [
        await follow(user, otherUser),
        await user.client.from('path_stars').insert({ from_user_id: user.id, to_user_id: otherUser.id }),
      ];
      for (const { error } of refused)
        expect(error?.message).toBe('permission denied: not possible with this person');
    }
    // Looks at the table itself, since a client's view could merely hide rows that are still
    // there.
    expect(await backend.sql('select from follows where follower_id in ($1, $2)', [kim.id, lee.id])).toEqual(
      [],
    );
  });
});

test('a ghost appears offline under their name until leaving ghost mode', async () => {
  const [shade, friend] = [await backend.person('shade'), await backend.person('friendly')];
  await Promise.all([follow(shade, friend), follow(friend, shade)]);
  // The message creates the conversation from which the friend reads the partner's presence below.
  await shade.client.from('messages').insert({ sender_id: shade.id, recipient_id: friend.id, body: 'Hi' });
  // Reads the presence in two ways, from the profile and from the partner in the chat list. Both
  // must agree, or one would betray what the other hides.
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
  await updateProfile(shade, { identity_mode: 'ghost' });
  await shade.client.rpc('stay_online');
  // A phone that goes offline reports its last activity by itself. That time must not reach the
  // friend while the user is a ghost.
  await updateProfile(shade, { is_online: false, last_seen: new Date().toISOString() });
  expect(await seen()).toEqual([false, null, false, null]);
  // Ghost mode covers the setting without overwriting it, so leaving the mode needs no repair of
  // show_online.
  expect(await readStoredProfile(shade)).toMatchObject({ show_online: true });
  await updateProfile(shade, { identity_mode: 'public' });
  // No further heartbeat is sent before this check. The recent ones must be enough to show the
  // user online again, in spite of the offline report made as a ghost.
  expect(await seen()).toEqual([true, null, true, null]);
});

test('realtime sends presence to permitted users only, without activity', async () => {
  const [open, hiding, stranger] = [
    await backend.person('openly'),
    await backend.person('hider'),
    await backend.person('listener'),
  ];
  const updated_at = new Date().toISOString();
  await updateProfile(hiding, { identity_mode: 'ghost', updated_at });
  await updateProfile(open, { bio: 'Out tonight', updated_at });
  for (const who of [open, hiding]) await who.client.rpc('stay_online');
  // Realtime applies the select policies of each subscriber, so the rows that a person can select
  // here stand for what they would be sent.
  const received = async (who: Person) =>
    (
      await who.client
        .from('profile_signals')
        .select('user_id, is_online')
        .in('user_id', [open.id, hiding.id])
    ).data;
  // A user in ghost mode looks the same as one who hides their online status.
  const told = [
    { user_id: open.id, is_online: true },
    { user_id: hiding.id, is_online: false },
  ];
  // The query fixes the two ids but no order, so the rows are compared regardless of their
  // position.
  expect(await received(stranger)).toEqual(expect.arrayContaining(told));
  expect((await backend.guest().from('profile_signals').select()).error).toBeTruthy();
  // If profiles were in the publication, changes to its rows would be broadcast directly and
  // bypass the narrow signal table.
  expect(
    await backend.sql(
      `select from pg_publication_tables where pubname = 'supabase_realtime' and tablename = 'profiles'`,
    ),
  ).toEqual([]);
  // A gain in xp or score must leave the signal row exactly as it was. Otherwise each such change
  // would tell subscribers that the person is active right now.
  const [before] = await backend.sql('select * from profile_signals where user_id = $1', [open.id]);
  await backend.sql('update profiles set xp = xp + 5, vibe_score = vibe_score + 1 where id = $1', [open.id]);
  expect(await backend.sql('select * from profile_signals where user_id = $1', [open.id])).toEqual([before]);
  await backend.sql('delete from auth.users where id = $1', [hiding.id]);
});

test("shows a new hidden follower's notification only to friends", async () => {
  const [hider, idol] = await backend.people('shy_fan', 'shy_idol');
  await updateProfile(hider, { identity_mode: 'ghost' });
  await follow(hider, idol);
  // Sends the notification and returns the senders that the idol can see. The hidden follower gets
  // no error even when nothing is shown, as in the first call.
  const told = async () => {
    await hider.client.rpc('send_notification', { p_type: 'follow', p_subject_id: idol.id }).throwOnError();
    const { data } = await idol.client.from('notifications').select('actor_id').throwOnError();
    return data!.map(({ actor_id }) => actor_id);
  };
  expect(await told()).toEqual([]);
  // Following back makes the two friends. Only then does the name of the ghost appear, and once,
  // although the notification was sent twice.
  await follow(idol, hider);
  expect(await told()).toEqual([hider.id]);
});

test('only the blocker sees a block; aliases have no name or stats', async () => {
  const [maker, otherUser] = await backend.people('maker', 'other');
  // The first row, or undefined if there is none. No row is the answer for guests and for a
  // blocked user alike, so it doesn't give the block away.
  const readTies = async (client: Person['client'], { id }: Person) =>
    (await client.rpc('ties_with', { p_user_id: id })).data![0];
  const blocked = async ({ client }: Person) => (await client.rpc('blocked_people')).data;
  await follow(otherUser, maker);
  const none = { follows: false, follows_back: false, is_blocked: false, followers: 0, following: 0 };
  // The flags are seen from the caller, while the counts belong to the other person: the other
  // user follows the maker, which makes follows_back true and following 1.
  expect(await readTies(maker.client, otherUser)).toEqual({ ...none, follows_back: true, following: 1 });
  expect(await readTies(backend.guest(), otherUser)).toBeUndefined();
  await block(maker, otherUser);
  // The block has ended the follow, so following is back at 0 and only is_blocked remains.
  expect(await readTies(maker.client, otherUser)).toEqual({ ...none, is_blocked: true });
  expect(await readTies(otherUser.client, maker)).toBeUndefined();
  expect([await blocked(maker), await blocked(otherUser)]).toEqual([
    [expect.objectContaining({ id: otherUser.id, username: 'other' })],
    [],
  ]);
  await updateProfile(otherUser, { identity_mode: 'ghost', display_name: 'Other One' });
  // The list must not reveal who hides behind the alias, so name and picture are gone. The id
  // stays, and the maker can still recognize the entry to unblock.
  expect(await blocked(maker)).toEqual([
    {
      id: otherUser.id,
      username: expect.stringMatching(/^([A-Z][a-z]+){2}$/),
      display_name: null,
      avatar_url: null,
    },
  ]);
  // The counts are null and not 0: they are withheld, which differs from having no followers.
  expect(await readTies(maker.client, otherUser)).toMatchObject({
    is_blocked: true,
    followers: null,
    following: null,
  });
  expect((await backend.guest().rpc('blocked_people')).error?.message).toContain('permission denied');
});

describe('names', () => {
  // Each row holds a description, the input and the stored result. Joiners survive between emojis
  // but vanish between letters. Two stacked accents are allowed, as many as the Vietnamese name
  // needs on one letter; the forty of the other example shrink to two. A direction mark would
  // display 'ohpis' backwards as 'sipho', so it is removed and the true order of the letters
  // shows.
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
  ])('%s', async (_, input, expected) => {
    expect((await updateProfile(ada, { display_name: input })).error).toBeNull();
    expect((await readStoredProfile(ada)).display_name).toBe(expected);
  });

  // Names are compared by their look, not by their characters. Accents, separators, full-width
  // letters, Cyrillic and Greek look-alikes, letters in squares and a 2 in place of a Z make no
  // difference, and neither does an added word such as Help or Refunds.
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
    // Returns just the error message, so undefined means that the name was accepted. The admin may
    // use the names that are refused to Ada.
    const as = async (who: Person) =>
      (await who.client.from('profiles').update({ display_name: name }).eq('id', who.id)).error?.message;
    expect(await as(ada)).toBe(`invalid input: "${name}" is taken`);
    expect(await as(admin)).toBeUndefined();
    const asked = await backend.guest().rpc('check_sign_up', { p_data: { display_name: name } });
    expect(asked.error?.message).toBe(`invalid input: "${name}" is taken`);
    const business = await ada.client
      .from('business_profiles')
      .insert({ user_id: ada.id, business_name: name });
    expect(business.error?.message).toContain('is taken');
  });

  // Without their spaces both names contain the letters of the first rejected name, in the second
  // case even across three words. Deleting the spaces and searching the result would therefore
  // reject ordinary people.
  test.each(['Zuze Zulu', 'Lizu Ze Zondo'])('accepts the name %s', async (display_name) => {
    expect((await updateProfile(ada, { display_name })).error).toBeNull();
  });

  test.each([
    ['events', 'venue_name', { title: 'Gig', author_id: true }],
    ['clubs', 'name', { owner_id: true }],
    ['competitions', 'name', { organizer_id: true }],
    ['players', 'full_name', { created_by: true }],
    ['gig_posts', 'title', { user_id: true }],
  ])('%s.%s is cleaned in the same way', async (table, column, row) => {
    // The value true stands for Ada's id. The table above is evaluated while the tests are
    // collected, before any setup hook has run, so the id is filled in here: { owner_id: true }
    // becomes { owner_id: ada.id }.
    const own: Record<string, unknown> = Object.fromEntries(
      Object.entries(row).map(([key, value]) => [key, value === true ? ada.id : value]),
    );
    // The invisible character and the direction mark disappear, but the ordinary space between
    // them stays, which leaves 'The Yard'.
    const input = { ...own, [column]: 'The\u200B \u202EYard' };
    expect((await ada.client.from(table).insert(input).select(column).single()).data).toEqual({
      [column]: 'The Yard',
    });
  });

  test('official names are rejected as username and store address', async () => {
    const impostor = await backend.person('Sup.port', { display_name: 'Support' });
    // The sign-up goes through in spite of both official names: the username is replaced by a
    // generated one and the display name is left empty.
    expect(await readStoredProfile(impostor)).toMatchObject({
      username: expect.stringMatching(/^raroz_/),
      display_name: null,
    });
    expect((await ada.client.rpc('username_taken', { p_username: '_admin_' })).data).toBe(true);
    const take = { p_user_id: ada.id, p_username: 'zu_zez' };
    // A reserved name gives the same code as a duplicate, so clients can treat both as taken.
    expect((await ada.client.rpc('update_username', take)).error?.code).toBe('23505');
    // The reserved word has to be the whole name: 'supporter' only begins with it.
    expect((await ada.client.rpc('username_taken', { p_username: 'supporter' })).data).toBe(false);
    const p_biz_id = await backend.insert('business_profiles', { user_id: ben.id, business_name: 'Ben' });
    const store = await ben.client.rpc('publish_store', { p_biz_id, p_slug: 'support' });
    expect(store.error?.code).toBe('23505');
  });
});

test('counts a day once, extends the streak and gives a weekly badge', async () => {
  const visit = async () => (await ada.client.rpc('log_visit')).data;
  // Prepares a streak of six whose last visit lies the given number of days back. It counts from
  // the database's own day, so a time zone of the test machine can't shift the result.
  const sixDaysUntil = (daysAgo: number) =>
    backend.sql(
      `update profiles set current_streak = 6, last_active = app.today() - $2::integer, badges = '{}' where id = $1`,
      [ada.id, daysAgo],
    );
  await sixDaysUntil(1);
  // The last visit was yesterday, so 6 becomes 7 and completes the week that earns the badge. A
  // second call on the same day changes nothing.
  expect(await visit()).toEqual({ current_streak: 7, counted: true, badges: ['loyal_raroz'] });
  expect(await visit()).toMatchObject({ current_streak: 7, counted: false });
  await sixDaysUntil(2);
  // With a visit two days ago, yesterday is missing: the streak starts again at 1, and no badge is
  // given.
  expect(await visit()).toEqual({ current_streak: 1, counted: true, badges: [] });
  // A future date from a wrong clock doesn't add a visit.
  expect((await ada.client.rpc('log_visit', { p_day: '2031-01-02' })).error).not.toBeNull();
});

test('disappearing deletes all traces, but keeps old memories', async () => {
  const [runner, friend] = [await backend.person('runner'), await backend.person('companion')];
  await Promise.all([follow(runner, friend), follow(friend, runner)]);
  const told = async () => (await friend.client.from('activity_feed').select('action_type')).data;
  await updateProfile(runner, { lat: 1, lon: 1, is_online: true, last_seen: new Date().toISOString() });
  await runner.client
    .from('user_deep_profile')
    .insert({ user_id: runner.id, home_lat: 1, home_lon: 1 })
    .throwOnError();
  // One check-in is an hour old, the other thirty. Both expire in three days, so only their age
  // can explain why they are treated differently.
  for (const hours of [1, 30]) {
    await backend.sql(
      `insert into live_checkins (event_id, user_id, checked_in_at, expires_at)
       values ($1, $2, now() - make_interval(hours => $3), now() + interval '3 days')`,
      [await addEvent(backend, ada), runner.id, hours],
    );
  }
  expect(await told()).toEqual([{ action_type: 'check_in' }, { action_type: 'check_in' }]);
  // A client may repeat the call when it gets no answer, so the second call must succeed as well.
  for (let twice = 0; twice < 2; twice++)
    expect((await runner.client.rpc('panic_disappear')).data).toBe(true);
  expect(await told()).toEqual([]);
  expect(await readStoredProfile(runner)).toMatchObject({
    identity_mode: 'ghost',
    is_discoverable: false,
    share_events: false,
    show_online: false,
    is_online: false,
    last_seen: null,
    lat: null,
    lon: null,
  });
  // The check-in of the last hour is deleted, while the one from thirty hours ago remains as a
  // memory. It is missing from the friend's feed all the same.
  expect(await backend.sql('select from live_checkins where user_id = $1', [runner.id])).toHaveLength(1);
  // Only the home position is erased from the deep profile; the row itself is kept.
  const taste = await backend.sql('select home_lat, home_lon from user_deep_profile where user_id = $1', [
    runner.id,
  ]);
  expect(taste).toEqual([{ home_lat: null, home_lon: null }]);
});

test('returning restores the settings, and only later writes count', async () => {
  const runner = await backend.person('returner');
  // Three of these settings differ from the hidden state below, so restoring them can't succeed by
  // accident.
  const was = { identity_mode: 'celebrity', is_discoverable: true, show_online: false, share_events: true };
  await updateProfile(runner, was);
  const event = await addEvent(backend, ada);
  // Taken before disappearing, so that a check-in with this time counts as an earlier tap that
  // arrives late.
  const tapped = new Date().toISOString();
  const vanish = () => runner.client.rpc('panic_disappear');
  await vanish();
  // The second call must not save the already hidden settings over the true ones, or undoing would
  // bring back a ghost.
  await vanish(); // the client retries after a lost response
  const hidden = { identity_mode: 'ghost', is_discoverable: false, show_online: false, share_events: false };
  expect(await readStoredProfile(runner)).toMatchObject(hidden);

  // A Touch Down that another phone sends late stays hidden.
  const row = { event_id: event, user_id: runner.id };
  const touchDown = (checked_in_at: string) =>
    runner.client.from('live_checkins').insert({ ...row, checked_in_at });
  // The late check-in is accepted without an error, but no row is stored, as the count below
  // shows.
  expect((await touchDown(tapped)).error).toBeNull();
  // The client also tries to replace the saved settings. This has no effect: undoing further down
  // restores celebrity and not public.
  await updateProfile(runner, { lat: 1, lon: 1, before_panic: { identity_mode: 'public' } });
  expect(await readStoredProfile(runner)).toMatchObject({ lat: null, lon: null });
  expect(await backend.sql('select from live_checkins where user_id = $1', [runner.id])).toEqual([]);
  // A check-in made after disappearing is a new decision and is stored.
  await touchDown(new Date().toISOString());
  expect(await backend.sql('select from live_checkins where user_id = $1', [runner.id])).toHaveLength(1);

  for (let twice = 0; twice < 2; twice++) expect((await runner.client.rpc('undo_panic')).data).toBe(true);
  expect(await readStoredProfile(runner)).toMatchObject({ ...was, before_panic: null });

  await vanish();
  // Choosing a mode by hand after disappearing discards the saved settings. undo_panic then
  // restores nothing: the mode stays public and the other three settings stay hidden.
  await updateProfile(runner, { identity_mode: 'public' });
  await runner.client.rpc('undo_panic');
  expect(await readStoredProfile(runner)).toMatchObject({ ...hidden, identity_mode: 'public' });
});

test('calculates the age from the birth date', async () => {
  const old = await backend.person('agent', { birth_year: 2010 });
  const told = async () => {
    const { birth_year, age } = await readStoredProfile(old);
    return [birth_year, age];
  };
  // The birth date outweighs the contradicting age and year sent with it. Since the birthday is
  // January 1, it has passed on any day of the year and the plain subtraction is exact: 35 in
  // 2025.
  await updateProfile(old, { birth_date: '1990-01-01', age: 44, birth_year: 2010 });
  expect(await told()).toEqual([1990, new Date().getFullYear() - 1990]);
  await updateProfile(old, { birth_date: null });
  // Without a birth date neither value is kept, because both are derived from it.
  expect(await told()).toEqual([null, null]);
});

test('counts a referral once per account and never for oneself', async () => {
  const fresh = await backend.person('fresh');
  // The code is the start of the id as it stands, while referral codes are stored in capitals, so
  // the comparison has to ignore case.
  const claim = async (of: Person) =>
    (await fresh.client.rpc('claim_referral', { p_code: of.id.slice(0, 8) })).data;
  // The calls run one after another, and their order matters. The attempt with the own code fails
  // without using up the claim, Ada's code is counted, and from then on both a repetition and a
  // different code are refused.
  expect([await claim(fresh), await claim(ada), await claim(ada), await claim(ben)]).toEqual([
    false,
    true,
    false,
    false,
  ]);
  expect([
    (await readStoredProfile(ada)).referral_count,
    (await readStoredProfile(ben)).referral_count,
  ]).toEqual([1, 0]);
});

test('scheduled jobs end expired rows and send each reminder once', async () => {
  const guest = await backend.person('forgetful');
  const event = await addEvent(backend, ada, { title: 'Sunset' });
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
  const awake = await backend.person('awake');
  // Both heartbeats must exist before the next statement makes one of them eleven minutes old. The
  // second person stays fresh and shows that the job doesn't end everyone's presence.
  for (const { client } of [guest, awake]) await client.rpc('stay_online');
  await backend.sql(`update app.heartbeats set seen_at = now() - interval '11 minutes' where user_id = $1`, [
    guest.id,
  ]);
  const service = await backend.service();
  // Three runs at the same time and a fourth after them imitate overlapping schedules. A reminder
  // that two runs picked up together would show up twice in the notifications below.
  await Promise.all([1, 2, 3].map(() => service.rpc('run_jobs')));
  expect((await service.rpc('run_jobs')).error).toBeNull();
  // When the job ends a presence, it fills last_seen, which stays empty when a client sends the
  // value while online.
  expect(await readStoredProfile(guest)).toMatchObject({
    is_online: false,
    last_seen: expect.any(Date),
    is_beacon_active: false,
  });
  expect((await readStoredProfile(awake)).is_online).toBe(true);
  // Ending the expired check-in also has to lower the number of people at the event.
  expect((await backend.sql('select here_count from events where id = $1', [event]))[0].here_count).toBe(0);
  const notices = await guest.client.from('notifications').select('type, body');
  expect(notices.data).toEqual([{ type: 'event_day', body: expect.stringContaining('Sunset') }]);
});
