import type { Person } from '../../server/testing';
import { addEvent, block } from './helpers';
import { ada, admin, backend, ben, follow, readStoredProfile, setUpPeople } from './peopleSetup';

setUpPeople();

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

test("no function acts in another user's name", async () => {
  const before = await readStoredProfile(ada);
  for (const [name, args] of inNameOf(ada.id, ben.id)) {
    for (const client of [ben.client, backend.guest()]) {
      const { error } = await client.rpc(name, args);
      expect({ name, code: error?.code }).toEqual({ name, code: '42501' });
    }
  }
  expect(await readStoredProfile(ada)).toEqual(before);
});

test("users can't write rows of other users", async () => {
  const cas = await backend.person('carla');
  await follow(ada, cas);
  await ada.client.from('muted_users').insert({ user_id: ada.id, muted_id: cas.id });
  await ada.client.from('path_traces').insert({ user_id: ada.id, lat: 1, lon: 1 });
  await ada.client.from('user_deep_profile').upsert({ user_id: ada.id, social_mode: 'solo' });
  await block(ada, admin);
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
    const rows = () => backend.sql(`select * from ${table} where ${owner} = $1 order by 1`, [ada.id]);
    const before = await rows();
    const added = await ben.client.from(table).insert(row);
    expect({ table, code: added.error?.code }).toEqual({ table, code: '42501' });
    await ben.client.from(table).update(row).eq(owner, ada.id);
    await ben.client.from(table).delete().eq(owner, ada.id);
    expect(await rows()).toEqual(before);
  }
  await ada.client.from('user_blocks').delete().eq('blocked_id', admin.id);
});

describe('logs and reports', () => {
  test.each([
    ['client_errors', { label: 'crash' }],
    ['security_logs', { event_type: 'sign_in' }],
    ['analytics_events', { event: 'open' }],
  ])("%s are append-only and always use the caller's id", async (table, row) => {
    const add = async (client: Person['client'], user_id: string | null) =>
      (await client.from(table).insert({ ...row, user_id })).error?.code;
    expect(await add(backend.guest(), null)).toBeUndefined();
    expect(await add(ada.client, ada.id)).toBeUndefined();
    expect(await add(ada.client, ben.id)).toBe('42501');
    expect(await add(backend.guest(), ben.id)).toBe('42501');
    await ada.client.from(table).delete().eq('user_id', ada.id);
    await admin.client.from(table).update({ platform: 'x' }).eq('user_id', ada.id);
    expect((await ada.client.from(table).select('id')).data).toEqual([]);
    expect((await admin.client.from(table).select('user_id')).data).toHaveLength(2);
  });

  test('five reports hide an event until an admin decides', async () => {
    const event = await addEvent(backend, ben, { title: 'Dubious' });
    const visible = async () =>
      (await backend.guest().from('events').select('id').eq('id', event)).data?.length;
    const crowd = await Promise.all([1, 2, 3, 4, 5].map((n) => backend.person(`critic_${n}`)));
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
    for (let attempt = 0; attempt < 5; attempt++) expect((await complain(crowd[0])).data).toBe(true);
    expect(await visible()).toBe(1);
    await Promise.all(crowd.slice(1).map(complain));
    expect(await visible()).toBe(0);
    expect((await ben.client.from('reports').select('id')).data).toEqual([]);
    await crowd[0].client.from('reports').delete().eq('reporter_id', crowd[0].id);

    const queue = async () =>
      ((await admin.client.rpc('get_moderation_queue')).data as any[]).map((row) => [
        row.content_id,
        row.reports,
      ]);
    expect(await queue()).toEqual([[event, 5]]);
    const decide = (p_type: string, p_action: string) =>
      admin.client.rpc('moderate_content', { p_type, p_id: event, p_action });
    expect((await decide('event', 'erase')).error?.message).toContain('invalid input');
    expect((await decide('profiles', 'remove')).error?.message).toContain('invalid input');
    expect((await decide('event', 'restore')).data).toBe(true);
    expect({ queue: await queue(), visible: await visible() }).toEqual({ queue: [], visible: 1 });
  });

  test('a council vote requires a stored score of 500 and counts once', async () => {
    const [{ id }] = await backend.sql(
      `insert into governance_proposals (title) values ('More jazz') returning id`,
    );
    const vote = (who: Person) =>
      who.client
        .from('governance_votes')
        .insert({ user_id: who.id, proposal_id: id, vote: 'yes', weight: 9999 });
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

test('private channels are open only to the users in their name', async () => {
  const [pal, foe] = await backend.people('pal', 'foe');
  await block(foe, ada);
  for (const otherUser of [pal, foe]) {
    const message = { sender_id: ada.id, recipient_id: otherUser.id, body: 'Hi', request_accepted: true };
    await backend.insert('messages', message);
  }
  const stranger = await backend.person('stranger');
  await backend.insert('messages', { sender_id: stranger.id, recipient_id: ada.id, body: 'Hi' });
  const event = await addEvent(backend, ada);
  const pair = (user: Person, otherUser: Person) => [user.id, otherUser.id].sort().join('_');
  const rights = async (topic: string, who?: Person) => {
    const claims = JSON.stringify(who ? { sub: who.id, role: 'authenticated' } : { role: 'anon' });
    const [row] = await backend.sql('select * from realtime.topic_rights($1, $2, $3)', [
      topic,
      who ? 'authenticated' : 'anon',
      claims,
    ]);
    return `${row.receives.length ? 'hears' : 'deaf'}, sends ${row.sends.join(' ') || 'nothing'}`;
  };
  const cases: [string, Person | undefined, string][] = [
    [`dm_fast_${pair(ada, pal)}`, ada, 'hears, sends broadcast'],
    [`dm_fast_${pair(ada, pal)}`, pal, 'hears, sends broadcast'],
    [`dm_fast_${pair(ada, pal)}`, stranger, 'deaf, sends nothing'],
    [`dm_fast_${pair(ada, stranger)}`, stranger, 'deaf, sends nothing'], // the message request isn't accepted yet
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

test('no function updates or deletes without a condition, which hosted Supabase rejects', async () => {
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
  const open = await backend.sql(
    `select proname from pg_proc where pronamespace = 'public'::regnamespace and has_function_privilege('anon', oid, 'execute') order by 1`,
  );
  expect(open.map((row) => row.proname)).toEqual([
    'age_limited_soon',
    'check_sign_up',
    'city_echoes',
    'coming_events',
    'confirm_email_change',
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
    'find_events',
    'find_nearby_events',
    'find_popular_spots',
    'find_yolv_hotspots',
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
    'recent_broadcasts',
    'record_event_view',
    'required_update',
    'room_writers',
    'scout_events',
    'search_events_fts',
    'search_people',
    'search_top_players',
    'shown_profile',
    'team_scores',
    'ties_with',
    'upcoming_by_day',
    'upcoming_events',
    'updates_at',
    'username_taken',
    'watch_reels',
  ]);
});
