import type { Person } from '../../server/testing';
import { addEvent, block } from './helpers';
import { ada, BIRTHDAY_TODAY, backend, follow, setUpPeople, updateProfile } from './peopleSetup';

setUpPeople();

test("hidden users can't be found, and their Touch Downs are only counted", async () => {
  const [me, helper] = [await backend.person('seeker'), await backend.person('helper')];
  const event = await addEvent(backend, ada);
  // An earlier visit gives the user access to the list of attendees.
  const checked_in_at = new Date(Date.now() - 7 * 3_600_000);
  await backend.insert('live_checkins', { event_id: event, user_id: me.id, checked_in_at });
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
  for (const [name, mode, shown] of modes) {
    const person = await backend.person(name, { birth_date: BIRTHDAY_TODAY });
    await person.client.from('live_checkins').insert({ event_id: event, user_id: person.id });
    await updateProfile(person, mode);
    await follow(me, person);
    if (name === 'left_person') await person.client.rpc('request_deletion', { p_user_id: person.id });
    // Users who can't be found have no stored position. Store one: the search must still not return them.
    await backend.sql('alter table profiles disable trigger t70_check_profile');
    await backend.sql('update profiles set lat = 1, lon = 1, last_active_at = now() where id = $1', [
      person.id,
    ]);
    await backend.sql('alter table profiles enable trigger t70_check_profile');
    const responses = await Promise.all([
      me.client.rpc('search_people', { p_query: name }),
      me.client.rpc('get_safe_nearby_ravazu', { u_lat: 1, u_lon: 1, radius_km: 5 }),
      helper.client.rpc('suggested_follows', { p_user: helper.id, p_limit: 100 }),
      me.client.rpc('birthdays_on', { p_user_ids: [person.id] }),
      me.client.rpc('event_presence', { p_event_id: event }),
    ]);
    const matches = responses.map((response) => JSON.stringify(response.data).includes(person.id));
    expect([name, ...matches]).toEqual([name, ...Array(5).fill(shown)]);
  }
  const { data } = await me.client.rpc('search_people', { p_limit: 1000 });
  expect((data as Record<string, unknown>[]).filter((row) => row.identity_mode === 'ghost')).toEqual([]);
  expect((await backend.sql('select here_count from events where id = $1', [event]))[0].here_count).toBe(6);
});

test('finds users without a display name by their spoken username', async () => {
  const [me, ...friends] = await backend.people(
    'name_seeker',
    'lindiwe.khoza',
    'lindiwekhoza',
    'lindiwe_b_khoza',
    'anna.van_wyk',
  );
  for (const { id } of friends) await backend.insert('follows', { follower_id: me.id, following_id: id });
  const crew = (await me.client.rpc('create_crew', { p_name: 'Friends' })).data.id;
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
  await backend.sql(
    `with many as (
       insert into auth.users (id, email, raw_user_meta_data)
       select gen_random_uuid(), 'many' || n || '@example.com', '{"birth_year": 1990}'
       from generate_series(1, 1010) n returning id)
     select from many`,
  );
  const me = await backend.person('leafing');
  const ids = async (p_offset: number, p_limit: number) =>
    ((await me.client.rpc('search_people', { p_offset, p_limit })).data ?? []).map(
      ({ id }: { id: string }) => id,
    );
  const [first, second, both] = await Promise.all([ids(0, 30), ids(30, 30), ids(0, 60)]);
  expect([...first, ...second]).toEqual(both);
  expect([(await ids(990, 1000)).length, await ids(1000, 30), (await ids(-50, 1000)).length]).toEqual([
    10,
    [],
    1000,
  ]);
});

test('filters all users by description and includes those with unknown values', async () => {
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
  const me = await backend.person('describing');
  for (const [name, row] of Object.entries(descriptions)) {
    const { id } = await backend.person(`looks_${name}`);
    const columns = Object.keys(row);
    await backend.sql(
      `update profiles set ${columns.map((column, index) => `${column} = $${index + 2}`)} where id = $1`,
      [id, ...Object.values(row)],
    );
  }
  const matches = async (p_looks: object) =>
    ((await me.client.rpc('search_people', { p_query: 'looks_', p_looks })).data as { username: string }[])
      .map(({ username }) => username.slice(6))
      .sort();
  const age = new Date().getFullYear() - 2000;
  for (const [looks, names] of [
    [{}, ['braided', 'shaved', 'unsaid']],
    [{ gender: 'female' }, ['braided', 'unsaid']],
    [{ hair_style: 'Braids', body_type: 'Short' }, ['braided', 'unsaid']],
    [{ body_type: 'Short' }, ['braided', 'unsaid']],
    [{ interests: ['music', 'amapiano'] }, ['braided']],
    [{ interests: ['art'], gender: 'male' }, ['shaved']],
    [{ ages: [age, age + 4] }, ['braided', 'unsaid']],
  ] as const)
    expect([looks, await matches(looks)]).toEqual([looks, names]);
});

test('follow lists omit hidden, undiscoverable and blocked users', async () => {
  const [idol, fan, viewer] = await backend.people('idol', 'fan', 'viewer');
  await follow(fan, idol);
  await follow(idol, fan);
  const lists = async (client: Person['client']) =>
    (
      await Promise.all([
        client.rpc('follow_list', { p_user_id: idol.id, p_mode: 'followers' }),
        client.rpc('follow_list', { p_user_id: idol.id, p_mode: 'following' }),
      ])
    ).map(({ data }) => data!.map(({ username }: { username: string }) => username).join());
  const shown = { identity_mode: 'public', is_discoverable: true };
  for (const [who, mode, expectedForOwner, expectedForOthers] of [
    [fan, {}, 'fan', 'fan'],
    [fan, { is_discoverable: false }, 'fan', ''],
    // In ghost or celebrity mode, only the profile's owner still sees the follow in the lists.
    [fan, { identity_mode: 'ghost' }, 'fan', ''],
    [fan, { identity_mode: 'celebrity' }, 'fan', ''],
    [idol, { identity_mode: 'ghost' }, 'fan', ''],
    [idol, { identity_mode: 'celebrity' }, 'fan', ''],
  ] as const) {
    await updateProfile(who, { ...shown, ...mode });
    expect([mode, await lists(idol.client)]).toEqual([mode, [expectedForOwner, expectedForOwner]]);
    expect([mode, await lists(viewer.client)]).toEqual([mode, [expectedForOthers, expectedForOthers]]);
    await updateProfile(who, shown);
  }
  // The score is hidden as well: a change would reveal that the user goes out.
  const score = async () =>
    (await idol.client.rpc('follow_list', { p_user_id: idol.id, p_mode: 'followers' })).data![0].vibe_score;
  expect(await score()).toEqual(expect.any(Number));
  await updateProfile(fan, { identity_mode: 'ghost' });
  expect(await score()).toBeNull();
  await updateProfile(fan, shown);
  await block(fan, viewer);
  expect(await lists(viewer.client)).toEqual(['', '']);
  // The two users didn't follow each other, so the blocked one receives no signal.
  const removals = await backend.sql('select user_id from own_removals where user_id in ($1, $2)', [
    fan.id,
    viewer.id,
  ]);
  expect(removals).toEqual([{ user_id: fan.id }]);
});

test("suggestions don't reveal whom a hidden user follows", async () => {
  const [hider, love, watcher] = await backend.people('hider', 'love', 'watcher');
  await follow(watcher, hider);
  await follow(hider, love);
  const shared = async () =>
    (await watcher.client.rpc('suggested_follows', { p_user: watcher.id, p_limit: 100 })).data
      ?.filter(({ mutual_count }: { mutual_count: number }) => mutual_count)
      .map(({ username }: { username: string }) => username);
  expect(await shared()).toEqual(['love']);
  for (const identity_mode of ['ghost', 'celebrity']) {
    await updateProfile(hider, { identity_mode });
    expect({ identity_mode, shared: await shared() }).toEqual({ identity_mode, shared: [] });
  }
});

test('compares scores even if no other user is online', async () => {
  const [me, otherUser] = [await backend.person('compares'), await backend.person('offline_star')];
  await backend.sql(
    `update profiles set is_online = false, last_active_at = now(), vibe_score = case id when $1 then 71.25 else 72.5 end
     where id in ($1, $2)`,
    [me.id, otherUser.id],
  );
  const { data } = await me.client.rpc('score_sample');
  expect([data!.includes(71.25), data!.includes(72.5)]).toEqual([false, true]);
});
