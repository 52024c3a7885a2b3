import { type Person, startBackend, type TestBackend } from '../../server/testing';
import { unwrap } from './helpers';
import { createLeakFinder } from './leakFinder';

/** Tests who can read content posted at events, and that its author stays anonymous where required. */

type Client = Person['client'];

let backend: TestBackend;
let host: Person;
let moderator: Person;
let reader: Person;

const HOUR = 3_600_000;
const hide = (who: Person, identity_mode: string) =>
  unwrap(who.client.from('profiles').update({ identity_mode }).eq('id', who.id));

/** Creates a running event with its playlist. */
async function createRunningEvent(startsIn = -1, lasts = 6) {
  const at = (hours: number) => new Date(Date.now() + (hours + 2) * HOUR).toISOString();
  const [from, to] = [at(startsIn), at(startsIn + lasts)];
  const id = await backend.insert('events', {
    author_id: host.id,
    title: 'Night',
    event_date: from.slice(0, 10),
    event_time: from.slice(11, 16),
    end_date: to.slice(0, 10),
    end_time: to.slice(11, 16),
  });
  await backend.insert('event_roles', { event_id: id, user_id: moderator.id, role: 'moderator' });
  return { id, playlist: await backend.insert('event_playlists', { event_id: id }) };
}
type Party = Awaited<ReturnType<typeof createRunningEvent>>;

/** Returns one row for each type of content, with the same columns as the app. */
const contentRows = ({ id: event_id, playlist }: Party, { id, file }: Person, text: string) => ({
  echoes: { event_id, user_id: id, body: text },
  pulse_requests: { event_id, user_id: id, content: text },
  event_gallery: { event_id, user_id: id, url: file(`${text}.jpg`) },
  event_moments: { event_id, user_id: id, media_url: file(`${text}_m.jpg`), caption: text },
  event_chat_messages: { event_id, user_id: id, message: text },
  event_polls: { event_id, author_id: id, question: text, options: ['a', 'b'] },
  event_playlist_tracks: { playlist_id: playlist, added_by: id, track_id: text, title: text },
  event_carpools: { event_id, driver_id: id, seats_available: 2, departure_area: text },
  reels: { event_id, user_id: id, media_url: file(`${text}.mp4`), caption: text },
});
async function write(at: Party, who: Person, text: string) {
  for (const [table, row] of Object.entries<Record<string, unknown>>(contentRows(at, who, text)))
    await unwrap(who.client.from(table).insert(row));
}

/** Returns the author cards of every list at the event. */
async function read({ id, playlist }: Party, client: Client) {
  const p_event_id = { p_event_id: id };
  const lists = await Promise.all([
    unwrap(client.rpc('event_echoes', p_event_id)),
    unwrap(client.rpc('event_photos', p_event_id)),
    unwrap(client.rpc('event_lines', p_event_id)),
    unwrap(client.rpc('playlist_tracks', { p_playlist_id: playlist })),
    unwrap(client.rpc('event_lifts', p_event_id)),
  ]);
  return lists.map((rows) => rows.map(({ profiles }: any) => profiles));
}

beforeAll(async () => {
  backend = await startBackend();
  [host, moderator, reader] = await backend.people('host', 'moderator', 'reader');
}, 60_000);
afterAll(() => backend?.stop());

test("event tables don't reveal authors and can't be filtered by user", async () => {
  const columns: { table: string; author: string }[] = await backend.sql(
    `select c.conrelid::regclass::text as table, a.attname as author
     from pg_trigger t join pg_constraint c on c.conrelid = t.tgrelid and c.contype = 'f'
       and c.confrelid in ('profiles'::regclass, 'auth.users'::regclass)
     join pg_attribute a on a.attrelid = c.conrelid and a.attnum = c.conkey[1]
     where t.tgfoid = 'app.check_post'::regproc`,
  );
  expect(columns.length).toBeGreaterThan(8);
  for (const { table, author } of columns)
    for (const client of [reader.client, backend.guest()]) {
      const asked = [
        client.from(table).select(author),
        client.from(table).select('id').eq(author, host.id),
        client.from(table).select('id, profiles(username)'),
      ];
      for (const { error } of await Promise.all(asked))
        expect([table, error?.code]).toEqual([table, '42501']);
    }

  // Tables whose author ids are public, or whose RLS policies check who is hidden. New tables with user content hide them like
  // app.event_posts and app.revoke_column_access do.
  const open = await backend.sql(
    `select c.conrelid::regclass || '.' || a.attname as name
     from pg_constraint c join pg_attribute a on a.attrelid = c.conrelid and a.attnum = c.conkey[1]
     where c.contype = 'f' and c.confrelid in ('profiles'::regclass, 'auth.users'::regclass)
       and has_column_privilege('anon', c.conrelid, a.attnum, 'select')
     order by 1`,
  );
  expect(open.map(({ name }) => name)).toEqual([
    'business_profiles.user_id',
    'club_memberships.user_id',
    'clubs.owner_id',
    'competitions.organizer_id',
    'event_awards.recipient_user_id',
    'event_guests.user_id',
    'event_series.creator_id',
    'events.author_id',
    'player_career_stats.user_id',
    'profiles.id',
    'routes.user_id',
    'sport_athletes.user_id',
    'tournament_officials.user_id',
    'tournament_role_votes.candidate_id',
  ]);
});

test('shows authors to members unless hidden or blocked, hosts also to guests', async () => {
  const [anna, ghost, ex] = await backend.people('anna', 'gogo', 'ex');
  const night = await createRunningEvent();
  await unwrap(anna.client.from('user_blocks').insert({ blocker_id: anna.id, blocked_id: ex.id }));
  await hide(ghost, 'ghost');
  for (const who of [host, anna, ghost]) await write(night, who, who.id.slice(0, 8));

  const names = async (client: Client) => {
    const lists = await read(night, client);
    return lists.map((cards) =>
      cards
        .map(({ username, identity_mode }: any) => (identity_mode === 'ghost' ? 'alias' : username))
        .sort()
        .join(' '),
    );
  };
  expect(await names(reader.client)).toEqual(Array(5).fill('alias anna host'));
  expect(await names(ghost.client)).toEqual(Array(5).fill('anna gogo host'));
  expect(await names(backend.guest())).toEqual(Array(5).fill('alias alias host'));
  // Users whom Anna has blocked don't see her pictures and carpools, not even under an alias.
  const [echoes, photos, messages, songs, lifts] = await names(ex.client);
  expect([echoes, messages, songs]).toEqual(Array(3).fill('alias alias host'));
  expect([photos, lifts]).toEqual(Array(2).fill('alias host'));
  for (const table of ['event_gallery', 'event_moments'] as const) {
    const seenBy = async ({ client }: Person) =>
      (await unwrap(client.from(table).select('id').eq('event_id', night.id))).length;
    expect([await seenBy(reader), await seenBy(ex)]).toEqual([3, 2]);
  }

  for (const client of [reader.client, ex.client, backend.guest()]) {
    const told = JSON.stringify(await read(night, client));
    expect(told).not.toMatch(`${ghost.id}|gogo`);
    if (client !== reader.client) expect(told).not.toMatch(`${anna.id}|anna`);
  }
  const mine = (await read(night, anna.client)).map((cards) =>
    cards.filter(({ is_mine }: any) => is_mine).map(({ id }: any) => id),
  );
  expect(mine).toEqual(Array(5).fill([anna.id]));
});

test('hides posts of blocked users, except under aliases and for moderators', async () => {
  const [wary, pest, ghost] = await backend.people('wary', 'pest', 'hidden_pest');
  const night = await createRunningEvent();
  await hide(ghost, 'ghost');
  for (const who of [pest, ghost]) await write(night, who, who.id.slice(0, 8));
  const readBy = async ({ client }: Person) => {
    const [echoes, photos, messages] = await read(night, client);
    const moments = await unwrap(client.rpc('moments_at', { p_event_id: night.id }));
    // The pictures on the event page and on the photo wall.
    const strips = await Promise.all(
      (['event_gallery', 'event_moments'] as const).map((table) =>
        unwrap(client.from(table).select('id').eq('event_id', night.id)),
      ),
    );
    const visiblePosts = [
      echoes,
      photos,
      messages.filter((card: any) => !card.is_silenced),
      moments,
      ...strips,
    ];
    return visiblePosts.map((rows) => rows.length);
  };
  for (const who of [wary, moderator]) {
    expect(await readBy(who)).toEqual(Array(6).fill(2));
    for (const { id: blocked_id } of [pest, ghost])
      await unwrap(who.client.from('user_blocks').insert({ blocker_id: who.id, blocked_id }));
  }
  expect([await readBy(wary), await readBy(moderator)]).toEqual([Array(6).fill(1), Array(6).fill(2)]);
  await unwrap(pest.client.rpc('request_deletion', { p_user_id: pest.id }));
  expect(await readBy(wary)).toEqual(Array(6).fill(1));
  await unwrap(wary.client.from('user_blocks').delete().eq('blocker_id', wary.id));
  expect(await readBy(wary)).toEqual(Array(6).fill(2));
});

test('a block hides dedications, gig titles and, from others, the club membership', async () => {
  const [wary, pest] = await backend.people('club_member', 'club_owner');
  const { id, playlist } = await createRunningEvent();
  const song = { playlist_id: playlist, track_id: 'a', title: 'Jealous', dedication: 'I see you' };
  await unwrap(pest.client.from('event_playlist_tracks').insert({ ...song, added_by: pest.id }));
  const club_id = await backend.insert('clubs', { name: 'Vaal FC', owner_id: pest.id });
  await backend.insert('club_memberships', { club_id, user_id: wary.id });
  const gig = await backend.insert('gig_posts', { user_id: pest.id, title: 'Liar' });
  await unwrap(wary.client.rpc('accept_gig', { p_gig_id: gig, p_worker_id: wary.id }));
  const read = async ({ client }: Pick<Person, 'client'>) => {
    const [{ title, dedication }] = await unwrap(client.rpc('event_songs', { p_event_id: id }));
    const clubs = await unwrap(client.from('club_memberships').select('role').eq('user_id', wary.id));
    return [title, dedication, clubs.length];
  };
  expect(await read(wary)).toEqual(['Jealous', 'I see you', 1]);
  await unwrap(wary.client.from('user_blocks').insert({ blocker_id: wary.id, blocked_id: pest.id }));
  // The block hides the dedication. Only the two users still see the club membership, so that they can end it.
  expect(await read(wary)).toEqual(['Jealous', null, 1]);
  expect(await read(pest)).toEqual(['Jealous', 'I see you', 1]);
  for (const otherUser of [reader, { client: backend.guest() }])
    expect(await read(otherUser)).toEqual(['Jealous', 'I see you', 0]);

  await unwrap(pest.client.from('user_blocks').insert({ blocker_id: pest.id, blocked_id: wary.id }));
  await unwrap(pest.client.rpc('request_deletion', { p_user_id: pest.id }));
  const told = await backend.sql(
    `select type, split_part(body, ' · ', 1) as gig from notifications where recipient_id = $1 order by created_at, type`,
    [wary.id],
  );
  expect(told).toEqual([
    { type: 'gig_doubt', gig: 'A gig' },
    { type: 'gig_off', gig: 'A gig' },
  ]);
});

test('a block makes open event pages refetch names without revealing authors', async () => {
  const [requester, ex] = await backend.people('asker', 'askers_ex');
  const night = await createRunningEvent();
  await backend.newsOf(`event:${night.id}`, () => write(night, requester, 'asked'));
  const broadcasts = await backend.newsOf(`event:${night.id}`, () =>
    unwrap(ex.client.from('user_blocks').insert({ blocker_id: ex.id, blocked_id: requester.id })),
  );
  expect(broadcasts.sort()).toEqual(['echoes', 'gallery', 'lifts', 'moments', 'room']);
});

test('posts written in ghost mode keep an unlinkable alias', async () => {
  const zola = await backend.person('zola');
  const night = await createRunningEvent();
  const say = (body: string) => unwrap(zola.client.from('echoes').insert({ event_id: night.id, body }));
  const writers = async () => {
    const echoes = await unwrap(reader.client.rpc('event_echoes', { p_event_id: night.id }));
    return Object.fromEntries(echoes.map(({ body, profiles }: any) => [body, profiles.id]));
  };
  await say('by name');
  await hide(zola, 'ghost');
  await say('in hiding');
  const hidden = await writers();
  expect(new Set([zola.id, ...Object.values(hidden)]).size).toBe(3);
  await unwrap(zola.client.from('event_rsvps').insert({ event_id: night.id, status: 'going' }));
  const [guest] = await unwrap(reader.client.rpc('event_attendees', { p_event_id: night.id }));
  expect(Object.values(hidden)).not.toContain(guest.profiles.id);
  await hide(zola, 'public');
  expect(await writers()).toEqual({ 'by name': zola.id, 'in hiding': hidden['in hiding'] });
});

test('deleting an event removes its posts, except reels', async () => {
  const night = await createRunningEvent();
  const goer = await backend.person('last_one');
  await write(night, goer, 'wordofnight');
  const [{ writer }] = await unwrap(reader.client.rpc('event_lines', { p_event_id: night.id }));
  const findLeaks = await createLeakFinder(backend, ['wordofnight'], {
    p_event_id: night.id,
    p_playlist_id: night.playlist,
  });
  expect(await findLeaks(reader.client)).toEqual(
    expect.arrayContaining(['event_lines', 'event_lifts', 'echoes']),
  );
  await unwrap(host.client.rpc('delete_event', { p_event_id: night.id }));
  // Ending ghost mode doesn't restore deleted content.
  await unwrap(goer.client.rpc('panic_disappear'));
  await unwrap(goer.client.rpc('undo_panic'));
  // Reels stay visible on their author's profile.
  for (const client of [reader.client, backend.guest()])
    expect((await findLeaks(client)).sort()).toEqual(['newest_captions', 'reels', 'watch_reels']);
  const asked = { p_event_id: night.id, p_writers: [writer] };
  expect(await unwrap(reader.client.rpc('room_writers', asked))).toEqual([]);
  const { reels, event_playlist_tracks, event_carpools, ...posts } = contentRows(night, goer, '');
  for (const table of Object.keys(posts))
    for (const member of [host, moderator])
      expect({
        [table]: await unwrap(member.client.from(table).select('id').eq('event_id', night.id)),
      }).toEqual({
        [table]: [],
      });
  const tracks = host.client.from('event_playlist_tracks').select('id').eq('playlist_id', night.playlist);
  expect(await unwrap(tracks)).toEqual([]);
});

test("a suspended event's posts are visible only to its team until restored", async () => {
  const night = await createRunningEvent();
  const goer = await backend.person('goer_of_held');
  const rider = await backend.person('rider_of_held');
  await write(night, goer, 'wordofheld');
  await unwrap(
    goer.client.from('event_rsvps').insert({ event_id: night.id, user_id: goer.id, status: 'going' }),
  );
  const added = { event_id: night.id, added_by: host.id };
  await backend.insert('event_guests', { ...added, guest_name: 'wordofheld' });
  await backend.insert('sport_teams', { event_id: night.id, name: 'wordofheld' });
  const [lift] = await backend.sql('select id from event_carpools where event_id = $1', [night.id]);
  const seat = { event_id: night.id, carpool_id: lift.id, rider_id: rider.id, status: 'accepted' };
  await backend.insert('event_carpool_requests', seat);
  const p_event_id = night.id;
  const findLeaks = await createLeakFinder(backend, ['wordofheld'], {
    p_event_id,
    p_playlist_id: night.playlist,
  });
  const told = () =>
    Promise.all(
      [reader.client, backend.guest(), moderator.client].map(async (client) =>
        (await findLeaks(client)).sort(),
      ),
    );
  const before = await told();
  const some = ['event_photos', 'event_gallery', 'event_guests', 'sport_teams', 'event_polls'];
  expect(before[0]).toEqual(expect.arrayContaining(some));
  const isNamed = async ({ client }: Person) =>
    JSON.stringify(await unwrap(client.rpc('event_attendees', { p_event_id }))).includes(goer.id);
  expect([await isNamed(reader), await isNamed(moderator)]).toEqual([true, true]);
  /** Broadcasts received by a signed-out user whose page was already open. */
  let received = '';
  for (const topic of ['event', 'event_chat']) {
    const channel = backend.guest().channel(`${topic}:${p_event_id}`, { config: { private: true } });
    channel.on('broadcast', { event: '*' }, ({ payload }) => {
      received += JSON.stringify(payload);
    });
    await new Promise((resolve) => channel.subscribe((status) => status === 'SUBSCRIBED' && resolve(null)));
  }
  /**
   * Returns who is reached by the host's invitation and by an announcement, which also appears in the chat.
   */
  const notifyUsers = async (text: string) => {
    const invited = (await host.client.rpc('invite_to_event', { p_event_id, p_user_ids: [reader.id] })).data;
    const update = { p_event_id, p_author: host.id, p_message: text, p_type: 'change' };
    const updateResponse = await host.client.rpc('post_event_update', update);
    const notifications = await unwrap(goer.client.from('notifications').select('id').eq('body', text));
    await unwrap(
      host.client
        .from('event_chat_messages')
        .insert({ event_id: p_event_id, user_id: host.id, message: text }),
    );
    await backend.sql('select tell_news()');
    return [invited, updateResponse.error?.code, notifications.length];
  };

  await backend.sql('update events set auto_hidden = true where id = $1', [p_event_id]);
  const elsewhere = ['newest_captions', 'reels', 'watch_reels']; // shown on the author's profile
  const inExplore = ['newest_echoes', 'newest_pictures']; // shown to everyone
  const remainingNames = before[2].filter((name) => !inExplore.includes(name));
  expect(await told()).toEqual([elsewhere, elsewhere, remainingNames]);
  expect([await isNamed(reader), await isNamed(moderator)]).toEqual([false, true]);
  // Accepted carpools stay visible, because their passengers may be on the way.
  expect((await unwrap(rider.client.rpc('event_lifts', { p_event_id }))).length).toBe(1);
  expect(await notifyUsers('Pay to 082 000 0000')).toEqual([null, '42501', 0]);
  // The content can still be reported.
  for (const [target_type, table] of Object.entries({
    echo: 'echoes',
    line: 'event_chat_messages',
    lift: 'event_carpools',
  })) {
    const [{ id: target_id }] = await backend.sql(
      `select id from ${table} where event_id = $1 order by created_at limit 1`,
      [p_event_id],
    );
    await unwrap(rider.client.from('reports').insert({ target_type, target_id, reason: 'Threat' }));
  }
  await backend.sql('delete from reports where reporter_id = $1', [rider.id]);
  await backend.sql('delete from app.reported_content_snapshots where author = $1', [goer.id]);

  const restored = () => backend.sql('update events set auto_hidden = false where id = $1', [p_event_id]);
  // Open pages refetch everything.
  expect(await backend.newsOf(`event:${p_event_id}`, restored)).toContain('all');
  expect(await told()).toEqual(before);
  expect(await notifyUsers('We begin at nine')).toEqual([1, undefined, 1]);
  while (received.split('We begin at nine').length < 3) {
    await new Promise((resolve) => setTimeout(resolve, 100));
    await backend.sql('select tell_news()');
  }
  expect(received).not.toContain('Pay to');
});

test("hides a tour's title with its last stop, and criteria with their event", async () => {
  const series_id = await backend.insert('event_series', { creator_id: host.id, name: 'wordoftour' });
  const [stop, last] = [
    await backend.insert('events', { author_id: host.id, title: 'First stop', series_id }),
    await backend.insert('events', { author_id: host.id, title: 'Last stop', series_id }),
  ];
  const participant_id = await backend.insert('event_teams', { event_id: last, name: 'Bots' });
  const score = { event_id: last, judge_id: host.id, participant_id, category: 'wordoftour', score: 5 };
  await backend.insert('event_judge_scores', score);
  const findLeaks = await createLeakFinder(backend, ['wordoftour'], { p_event_id: last });
  const told = () => Promise.all([reader.client, backend.guest()].map((client) => findLeaks(client)));
  const suspendEvent = (id: string) =>
    backend.sql('update events set auto_hidden = true where id = $1', [id]);
  await suspendEvent(stop);
  const both = ['event_series', 'team_scores'];
  expect(await told()).toEqual([both, both]);
  await suspendEvent(last);
  expect(await told()).toEqual([[], []]);
  expect(await findLeaks(host.client)).toEqual(expect.arrayContaining(both));
  await backend.sql('delete from events where series_id = $1', [series_id]);
});

test('friends see the current text of a post, and nothing after its removal', async () => {
  const [poster, friend] = await backend.people('poster', 'friend');
  for (const [user, otherUser] of [
    [poster, friend],
    [friend, poster],
  ])
    await backend.insert('follows', { follower_id: user.id, following_id: otherUser.id });
  const event = await backend.insert('events', { author_id: poster.id, title: 'Surprise for Zodwa' });
  const row = { user_id: poster.id, media_url: poster.file('clip.mp4'), caption: 'Call 082 123 4567' };
  const [reel] = await unwrap(poster.client.from('reels').insert(row).select('id'));
  const told = async () =>
    (await unwrap(friend.client.from('activity_feed').select('target_title').order('id'))).map(
      ({ target_title }: any) => target_title,
    );
  expect(await told()).toEqual(['Surprise for Zodwa', 'Call 082 123 4567']);
  await unwrap(poster.client.rpc('update_event', { p_event_id: event, p_payload: { title: 'Dinner' } }));
  await unwrap(poster.client.rpc('update_reel_caption', { p_reel_id: reel.id, p_caption: 'Hello' }));
  expect(await told()).toEqual(['Dinner', 'Hello']);
  // Unfollowing stops later edits from reaching the former follower.
  const followRow = { follower_id: friend.id, following_id: poster.id };
  await unwrap(friend.client.from('follows').delete().match(followRow));
  expect(await told()).toEqual([]);
  await unwrap(friend.client.from('follows').insert(followRow));
  const rude = await backend.insert('events', { author_id: poster.id, title: 'Thabo owes me' });
  await backend.sql('update events set auto_hidden = true where id = $1', [rude]);
  expect(await told()).toEqual(['Dinner', 'Hello']);
  await backend.sql('delete from events where id = $1', [rude]);
  await unwrap(poster.client.rpc('delete_event', { p_event_id: event }));
  await unwrap(poster.client.from('reels').update({ is_deleted: true }).eq('id', reel.id));
  expect(await told()).toEqual([]);
});

test('realtime omits authors', async () => {
  const night = await createRunningEvent();
  const received: Record<string, unknown>[] = [];
  const tables = ['echoes'];
  const channel = reader.client.channel('written');
  for (const table of tables)
    channel.on('postgres_changes', { event: '*', schema: 'public', table }, ({ new: row }) =>
      received.push(row),
    );
  await new Promise<void>((resolve) => channel.subscribe((state) => state === 'SUBSCRIBED' && resolve()));
  await write(night, host, 'live');
  for (let tries = 0; received.length < tables.length && tries < 100; tries++)
    await new Promise((resolve) => setTimeout(resolve, 50));
  expect(received).toHaveLength(tables.length);
  expect(JSON.stringify(received)).not.toMatch(host.id);
});

test('disappearing hides posts at a running event until the author returns', async () => {
  const goer = await backend.person('goer');
  const [tonight, lastWeek] = [await createRunningEvent(), await createRunningEvent()];
  for (const night of [tonight, lastWeek]) await write(night, goer, 'here');
  const moveBack = 'update events set event_date = event_date - 7, end_date = end_date - 7 where id = $1';
  await backend.sql(moveBack, [lastWeek.id]);
  const { event_carpools: _, ...open } = contentRows(tonight, goer, ''); // carpools are listed separately
  const readable = async (client: Client, at: Party) => {
    const tables = await Promise.all(
      Object.keys(open).map(async (table) => {
        const rows = client.from(table).select('id');
        return table === 'event_playlist_tracks'
          ? unwrap(rows.eq('playlist_id', at.playlist))
          : unwrap(rows.eq('event_id', at.id));
      }),
    );
    const lists = [
      ...tables,
      ...(await read(at, client)),
      await unwrap(client.rpc('event_requests', { p_event_id: at.id })),
    ];
    return lists.map(({ length }) => length);
  };
  const [all, none] = [Array(14).fill(1), Array(14).fill(0)];
  expect(await readable(reader.client, tonight)).toEqual(all);

  const broadcasts = await backend.newsOf(`event:${tonight.id}`, () => goer.client.rpc('panic_disappear'));
  expect(broadcasts).toEqual(
    expect.arrayContaining(['echoes', 'gallery', 'lifts', 'moments', 'polls', 'requests', 'room', 'songs']),
  );
  for (const client of [reader.client, host.client, backend.guest()])
    expect(await readable(client, tonight)).toEqual(none);
  expect([await readable(goer.client, tonight), await readable(reader.client, lastWeek)]).toEqual([
    all,
    // Posts at past events stay visible, including the moments, which are less than a day old here.
    all,
  ]);

  // In ghost mode, new posts appear under an alias. Afterwards, all earlier posts are visible again.
  await unwrap(goer.client.from('echoes').insert({ event_id: tonight.id, body: 'still here' }));
  const visible = await unwrap(reader.client.rpc('event_echoes', { p_event_id: tonight.id }));
  expect(visible.map(({ body, profiles }: any) => [body, profiles.identity_mode])).toEqual([
    ['still here', 'ghost'],
  ]);
  await unwrap(goer.client.rpc('undo_panic'));
  await unwrap(goer.client.from('echoes').delete().eq('body', 'still here'));
  expect(await readable(reader.client, tonight)).toEqual(all);
});

test("authors can't hide their posts or change the identity mode of the posts", async () => {
  const sly = await backend.person('sly');
  const night = await createRunningEvent();
  const { id } = await unwrap(
    sly.client
      .from('messages')
      .insert({ sender_id: sly.id, recipient_id: reader.id, body: 'Boo', withheld: true })
      .select('id')
      .single(),
  );
  const lift = { event_id: night.id, driver_id: sly.id, seats_available: 2, departure_area: 'CBD' };
  await unwrap(sly.client.from('event_carpools').insert({ ...lift, identity_mode: 'ghost', withheld: true }));
  const change = { identity_mode: 'ghost', withheld: true };
  await sly.client.from('event_carpools').update(change).eq('event_id', night.id);
  expect(await unwrap(reader.client.from('messages').select('id').eq('id', id))).toHaveLength(1);
  const [offer] = await unwrap(reader.client.rpc('event_lifts', { p_event_id: night.id }));
  expect(offer.profiles.username).toBe('sly');

  // A rating that is hidden from the host or provider would still count.
  const booking_id = await backend.insert('service_bookings', {
    client_id: sly.id,
    provider_id: reader.id,
    status: 'completed',
  });
  const rows = {
    event_ratings: { event_id: night.id, user_id: sly.id, rating: 1 },
    service_reviews: { booking_id, provider_id: reader.id, reviewer_id: sly.id, rating: 1 },
    routes: { user_id: sly.id, title: 'Home' },
    players: { created_by: sly.id, full_name: 'Sly' },
    gig_posts: { user_id: sly.id, title: 'Carry boxes' },
    business_profiles: { user_id: sly.id, business_name: 'Sly and sons' },
    stories: { user_id: sly.id, media_url: sly.file('story.jpg') },
  };
  for (const [table, row] of Object.entries(rows)) {
    await unwrap(sly.client.from(table).insert({ ...row, withheld: true }));
    await sly.client.from(table).update({ withheld: true }).not('id', 'is', null);
    expect(await backend.sql(`select '${table}' as hidden from ${table} where withheld`)).toEqual([]);
  }
});

test('a user restored while disappeared gets all posts back on returning', async () => {
  const lost = await backend.person('lost');
  const night = await createRunningEvent();
  await unwrap(lost.client.from('echoes').insert({ event_id: night.id, body: 'lost' }));
  await unwrap(lost.client.from('routes').insert({ title: 'lost' }));
  const visible = async () => [
    (await unwrap(reader.client.rpc('event_echoes', { p_event_id: night.id }))).length,
    (await unwrap(reader.client.from('routes').select('id').eq('title', 'lost'))).length,
  ];
  await unwrap(lost.client.rpc('panic_disappear'));
  await backend.sql('select app.remove_person($1)', [lost.id]);
  expect(await visible()).toEqual([0, 0]);
  await backend.sql('select app.restore_person($1)', [lost.id]);
  expect(await visible()).toEqual([0, 1]);
  await unwrap((await backend.signIn(lost.id)).client.rpc('undo_panic'));
  expect(await visible()).toEqual([1, 1]);
});

test("only the event's team can remove posts", async () => {
  const writer = await backend.person('writer');
  const night = await createRunningEvent();
  await write(night, writer, 'rude');
  const tables = ['echoes', 'pulse_requests', 'event_gallery', 'event_moments'];
  const countRemaining = async () =>
    (
      await Promise.all(
        tables.map((table) => backend.sql(`select from ${table} where event_id = $1`, [night.id])),
      )
    ).map(({ length }) => length);
  const takeDown = async ({ client }: Pick<Person, 'client'>) => {
    for (const table of tables) await client.from(table).delete().eq('event_id', night.id);
    return countRemaining();
  };
  expect(await takeDown(reader)).toEqual([1, 1, 1, 1]);
  expect(await takeDown({ client: backend.guest() })).toEqual([1, 1, 1, 1]);
  expect(await takeDown(moderator)).toEqual([0, 0, 0, 0]);
});

test('clears removed messages for everyone except moderators of a report', async () => {
  const [rude, partner, otherUser, admin] = await backend.people('rude', 'partner', 'other', 'admin');
  await backend.sql(`update profiles set role = 'admin' where id = $1`, [admin.id]);
  const night = await createRunningEvent();
  const chatMessageId = await backend.insert('event_chat_messages', {
    event_id: night.id,
    user_id: rude.id,
    message: 'Rude line',
    pinned: true,
  });
  const message = await backend.insert('messages', {
    sender_id: rude.id,
    recipient_id: partner.id,
    body: 'Rude message',
    latitude: 1,
  });
  const echo = await backend.insert('echoes', { event_id: night.id, user_id: rude.id, body: 'Rude echo' });
  const report = async (who: Person, target_type: string, target_id: string) =>
    (await who.client.from('reports').insert({ target_id, target_type, reason: 'Hate speech' })).error
      ?.message;

  expect(await report(otherUser, 'message', message)).toBe('invalid input: this is no longer here');
  expect(await report(partner, 'secret', message)).toBe(
    'invalid input: nothing of this kind can be reported',
  );
  const reported = { message, line: chatMessageId, echo };
  for (const [kind, id] of Object.entries(reported)) expect(await report(partner, kind, id)).toBeUndefined();

  await unwrap(
    moderator.client.from('event_chat_messages').update({ deleted: true }).eq('id', chatMessageId),
  );
  await unwrap(moderator.client.from('echoes').delete().eq('id', echo));
  const back = (deleted_at: Date | null) =>
    unwrap(rude.client.from('messages').update({ deleted_at, body: 'Back' }).eq('id', message));
  await back(new Date());
  await back(null);
  const read = ({ client }: Person, table: string, id: string, columns: string) =>
    unwrap(client.from(table).select(columns).eq('id', id).single());
  expect(await read(rude, 'event_chat_messages', chatMessageId, 'message, pinned')).toEqual({
    message: '',
    pinned: false,
  });
  expect(await read(partner, 'messages', message, 'body, latitude')).toEqual({ body: null, latitude: null });

  const queue = async () =>
    (await unwrap(admin.client.rpc('get_moderation_queue')))
      .map(({ content_type, label }: any) => `${content_type}: ${label}`)
      .sort();
  expect(await queue()).toEqual(['echo: Rude echo', 'line: Rude line', 'message: Rude message']);
  expect((await partner.client.rpc('get_moderation_queue')).error?.code).toBe('42501');
  for (const [p_type, p_id] of Object.entries(reported))
    await unwrap(admin.client.rpc('moderate_content', { p_type, p_id, p_action: 'remove' }));
  expect(await queue()).toEqual([]);
});
