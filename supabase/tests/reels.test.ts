/*
 * Checks who may see, change and count reels, by acting on a started backend as a guest, as
 * several signed-in people and through direct SQL. The people and the event made before the first
 * test are shared state, and rows from one test stay for the next, so tests find their own reels
 * by id, hashtag or event. Most write through a person's client, which is subject to permissions,
 * then read the row back with SQL to see what was really stored. The last test deletes all
 * accounts, so nothing that needs the shared people can run after it.
 */
import { randomUUID } from 'node:crypto';
import { type Person, startBackend, type TestBackend } from '../../server/testing';

type Client = Person['client'];

let backend: TestBackend;
/**
 * Set up below: author owns the event and, by default, the reels; goer has said "going", stranger
 * "maybe"; visitor has checked in without an RSVP; author has blocked blocked; admin has the admin
 * role. Changing one of these relations shifts the expectations of several tests.
 */
let author: Person;
let goer: Person;
let visitor: Person;
let stranger: Person;
let blocked: Person;
let witness: Person;
let admin: Person;
let event: string;

/**
 * Gives undefined if no row has the id. The table name is put into the text because SQL parameters
 * can stand for values but not for identifiers, so pass literal names.
 */
const stored = async (table: string, id: string) =>
  (await backend.sql(`select * from ${table} where id = $1`, [id]))[0];
/**
 * The given columns come last and so override the defaults: reel({ user_id: dancer.id }) belongs
 * to dancer. Resolves to the id of the new row.
 */
const reel = (row: Record<string, unknown> = {}) =>
  backend.insert('reels', { user_id: author.id, media_url: 'clip', ...row });

beforeAll(async () => {
  backend = await startBackend();
  [author, goer, visitor, stranger, blocked, witness, admin] = await backend.people(
    'author',
    'goer',
    'visitor',
    'stranger',
    'blocked',
    'witness',
    'admin',
  );
  await backend.sql(`update profiles set role = 'admin' where id = $1`, [admin.id]);
  // Without a where clause this ages all profiles that exist now. People whom tests create later
  // don't get this update.
  await backend.sql(`update profiles set created_at = created_at - interval '4 days'`);
  event = await backend.insert('events', { author_id: author.id, title: 'Rooftop' });
  await backend.insert('event_rsvps', { event_id: event, user_id: goer.id, status: 'going' });
  await backend.insert('event_rsvps', { event_id: event, user_id: stranger.id, status: 'maybe' });
  await backend.insert('live_checkins', { event_id: event, user_id: visitor.id });
  await backend.insert('user_blocks', { blocker_id: author.id, blocked_id: blocked.id });
}, 120_000);
// The hook also runs when startBackend has failed; backend is undefined then, and the optional
// call keeps a second error from covering the first.
afterAll(() => backend?.stop());

test('broadcast only the ids of public reels to open tabs', async () => {
  const received: any[] = [];
  const channel = stranger.client.channel('reels', { config: { private: true } });
  // A message carries a list of ids, so received is a list of lists. That's why the checks flatten
  // it, while its own length counts messages.
  channel.on('broadcast', { event: '*' }, ({ payload }) => received.push(payload.new.news));
  // Reels made before the subscription stands could be missed, so wait for it. Any other state
  // rejects, which fails the test at once with that state as its message.
  await new Promise<void>((resolve, reject) =>
    channel.subscribe((state) => (state === 'SUBSCRIBED' ? resolve() : reject(new Error(state)))),
  );
  // These three must stay out of the broadcasts. They are made before the public ones, so by the
  // time the public ids arrive, a wrongly announced one would be in the list too.
  await reel({ caption: 'mine', visibility: 'private' });
  await reel({ caption: 'ours', visibility: 'attendees', event_id: event });
  await reel({ caption: 'held back', auto_hidden: true });
  // The wait below lasts at least 300 × 0.05 = 15 seconds before it gives up, longer than one
  // ten-second interval, and ends early once two ids have come.
  const shown = [await reel(), await reel()];
  // Broadcasts are sent together every ten seconds, and the two reels may fall into different ones.
  for (let tries = 0; tries < 300 && received.flat().length < 2; tries++)
    await backend.sql('select pg_sleep(0.05)');
  expect(received.flat()).toEqual(shown);
  // Counts messages, not ids: another reel and a direct call of tell_news must not bring a further
  // message straight away.
  const times = received.length;
  await reel();
  await backend.sql('select tell_news()');
  expect(received).toHaveLength(times);
  // The stranger's client is used again by later tests, which shouldn't keep this subscription
  // open.
  await stranger.client.removeAllChannels();
});

// The columns are functions because this table is built before beforeAll runs, when event is still
// undefined. The last entry names those who can see the reel, in the order of callers below. The
// blocked user appears in no row, not even for public reels, though a guest does. The "maybe" of
// stranger doesn't count as attending; the check-in of visitor does.
test.each<[string, () => Record<string, unknown>, string]>([
  ['public', () => ({ visibility: 'public' }), 'guest author goer visitor stranger admin'],
  ['without a visibility', () => ({}), 'guest author goer visitor stranger admin'],
  ['private', () => ({ visibility: 'private' }), 'author admin'],
  ['for attendees', () => ({ visibility: 'attendees', event_id: event }), 'author goer visitor admin'],
  ['for attendees without an event', () => ({ visibility: 'attendees' }), 'author admin'],
  ['suspended', () => ({ auto_hidden: true }), 'author admin'],
  ['deleted', () => ({ is_deleted: true }), 'author admin'],
])('access to a reel %s by id, and to its comments', async (_, columns, expected) => {
  const id = await reel(columns());
  await backend.insert('reel_comments', { reel_id: id, user_id: goer.id, body: 'Nice' });
  // The guest is wrapped in an object to have the same shape as a person. The order of the keys
  // fixes the order of the names that seers returns.
  const callers = { guest: { client: backend.guest() }, author, goer, visitor, stranger, blocked, admin };
  // Tries one query as each caller and joins the names of those who got at least one row. A
  // refused query has null data and counts as seeing nothing, just like an empty list.
  const seers = async (read: (client: Client) => PromiseLike<{ data: any[] | null }>) => {
    const names = [];
    for (const [name, { client }] of Object.entries(callers))
      if ((await read(client)).data?.length) names.push(name);
    return names.join(' ');
  };
  // The reel, its comments in the table and its comments through the function must have the same
  // audience; otherwise comments would give away a reel that is hidden itself.
  expect([
    await seers((client) => client.from('reels').select('id').eq('id', id)),
    await seers((client) => client.from('reel_comments').select('id').eq('reel_id', id)),
    await seers((client) => client.rpc('read_reel_comments', { p_reel_id: id })),
  ]).toEqual([expected, expected, expected]);
  // Moderators can read hidden reels in the table, but watch_reels omits them.
  const watchers = expected.replace(/ ?admin/, expected.startsWith('guest') ? ' admin' : '');
  // The replacement above turns "author admin" into "author", but leaves admin in lists that start
  // with guest, since those reels are open to everyone else too. A deleted reel is missing from
  // watch_reels even for its author, hence the empty string.
  const isGone = columns().is_deleted;
  expect(await seers((client) => client.rpc('watch_reels', { p_ids: [id] }))).toBe(isGone ? '' : watchers);
});

test('hides the author of reels made in ghost mode or at running events', async () => {
  // Gives a UTC time from + 2 hours from now, from which night cuts the date (characters 0 to 10)
  // and the time to the minute (11 to 16). So night(-1, 5) is stamped from one to seven hours
  // ahead, and night(-170, -164) starts exactly 168 hours, or one week, ago.
  const hour = (from: number) => new Date(Date.now() + (from + 2) * 3_600_000).toISOString();
  const night = (from: number, to: number) =>
    backend.insert('events', {
      author_id: author.id,
      title: 'Night',
      event_date: hour(from).slice(0, 10),
      event_time: hour(from).slice(11, 16),
      end_date: hour(to).slice(0, 10),
      end_time: hour(to).slice(11, 16),
    });
  const [tonight, lastWeek] = [await night(-1, 5), await night(-170, -164)];
  const [dancer, ex] = await backend.people('dancer', 'ex');
  // The follower and the guest are compared throughout: while the event runs, followers still see
  // the name on a reel made there, and guests get an alias.
  await backend.insert('follows', { follower_id: stranger.id, following_id: dancer.id });
  await backend.insert('user_blocks', { blocker_id: dancer.id, blocked_id: ex.id });
  // Posts through the dancer's own client instead of SQL, so the insert passes the same checks as
  // a user's. The slice drops the "#" from the file name.
  const post = async (caption: string, event_id: string | null) => {
    const row = { caption, event_id, user_id: dancer.id, media_url: dancer.file(`${caption.slice(1)}.mp4`) };
    expect((await dancer.client.from('reels').insert(row)).error).toBeNull();
  };
  const hide = (identity_mode: string) =>
    dancer.client.from('profiles').update({ identity_mode }).eq('id', dancer.id);
  // Maps captions to the shown usernames. The captions must differ, since a repeated one would
  // overwrite the earlier entry, and must start with "#d_" to be found.
  const authors = async (client: Client, args = {}) => {
    const { data } = await client.rpc('watch_reels', { p_hashtag: '#d_', ...args });
    return Object.fromEntries(data.map(({ caption, profiles }: any) => [caption, profiles.username]));
  };
  // alias is a matcher that accepts a username as long as it doesn't contain "dancer", so the test
  // doesn't depend on how aliases are made.
  const [named, alias] = ['dancer', expect.not.stringMatching('dancer')];

  await post('#d_tonight', tonight);
  await post('#d_last_week', lastWeek);
  await post('#d_anywhere', null);
  const past = { '#d_last_week': named, '#d_anywhere': named };
  expect(await authors(stranger.client)).toEqual({ ...past, '#d_tonight': named });
  expect(await authors(backend.guest())).toEqual({ ...past, '#d_tonight': alias });

  // Ghost mode also hides the name on the reel of the running event from followers, but reels from
  // the past event or without an event, made in public mode, keep it.
  await hide('ghost');
  await post('#d_ghost', null);
  const hidden = { ...past, '#d_tonight': alias, '#d_ghost': alias };
  expect(await authors(stranger.client)).toEqual(hidden);
  expect(await authors(backend.guest())).toEqual(hidden);
  // Blocked users don't see reels recorded in public mode, even after the author enters ghost mode. A reel
  // made in ghost mode stays visible: its disappearance would reveal the author.
  expect(await authors(ex.client)).toEqual({ '#d_ghost': alias });
  // The table must give the same answer as watch_reels, or a blocked user could find the missing
  // reels there.
  expect((await ex.client.from('reels').select('caption').like('caption', '#d_%')).data).toEqual([
    { caption: '#d_ghost' },
  ]);
  // Filtering by "following" doesn't reveal the alias.
  expect(await authors(stranger.client, { p_tab: 'following' })).toEqual(past);
  // The activity feed follows the same rule as the "following" tab: an anonymous reel listed there
  // would tell followers that its author is someone they follow.
  const { data: activity } = await stranger.client.rpc('crew_activity', { p_kinds: ['reel'] });
  expect(activity.map(({ reel: activityReel }: any) => activityReel.caption).sort()).toEqual(
    Object.keys(past).sort(),
  );
  // Stranger does follow the dancer, yet the answer says false, because true would narrow down the
  // author. The whole answer is searched for the id, so that it can't slip through in another
  // field.
  const { data: watched } = await stranger.client.rpc('watch_reels', { p_hashtag: '#d_ghost' });
  expect(watched).toMatchObject([{ _following: false }]);
  expect(JSON.stringify(watched)).not.toMatch(dancer.id);
  // Reading user_id isn't the only way to learn it: filtering by a known id or joining the profile
  // would tell the author as well. All of these must fail with 42501, insufficient privilege,
  // rather than return an empty list.
  for (const client of [stranger.client, backend.guest()])
    for (const read of [
      client.from('reels').select('user_id'),
      client.from('reels').select('id').eq('user_id', dancer.id),
      client.from('reels').select('id, profiles(username)'),
      client.from('reel_comments').select('id').eq('user_id', dancer.id),
    ])
      expect((await read).error?.code).toBe('42501');

  // Back in public mode, the follower sees the name at the running event again. The reel made in
  // ghost mode keeps its alias, as its anonymity belongs to the reel and not to the present mode.
  await hide('public');
  expect(await authors(stranger.client)).toEqual({ ...past, '#d_tonight': named, '#d_ghost': alias });
  // A pending deletion doesn't show hidden reels to the blocked user again.
  const own = { p_user_id: dancer.id };
  await dancer.client.rpc('request_deletion', own).throwOnError();
  expect(await authors(ex.client)).toEqual({ '#d_ghost': alias });
  expect(Object.values(await authors(stranger.client))).toEqual(Array(4).fill(alias));
  // The request is withdrawn first, so that the four aliases expected next come from the author's
  // age of 16 and not from the pending deletion.
  await dancer.client.rpc('keep_account', own).throwOnError();
  await backend.sql(`update profiles set birth_date = now() - interval '16 years' where id = $1`, [
    dancer.id,
  ]);
  expect(Object.values(await authors(stranger.client))).toEqual(Array(4).fill(alias));
});

test('pages have no gaps in any order', async () => {
  // The two sevens are a tie. Ordered by likes, pages of two are 9, 7, then 7, 3, then 0, so the
  // tie falls on a page border, where a cursor made of likes alone would skip or repeat a reel.
  await Promise.all([7, 7, 3, 9, 0].map((like_count) => reel({ caption: '#paged', like_count })));
  for (const p_tab of ['foryou', 'trending']) {
    const read = async (args = {}) =>
      (await goer.client.rpc('watch_reels', { p_tab, p_hashtag: '#paged', ...args })).data as any[];
    const allReels = await read();
    const paged = await read({ p_limit: 2 });
    // At first next and paged are the same array. The body replaces next with the following page,
    // and the loop's last part appends it to paged. Five reels give pages of 2, 2 and 1, then an
    // empty one that ends the loop.
    for (let next = paged; next.length; paged.push(...next)) {
      const last = paged.at(-1);
      next = await read({
        p_limit: 2,
        p_after_at: last.created_at,
        p_after_id: last.id,
        p_after_likes: last.like_count,
      });
    }
    // Comparing whole rows in order finds gaps, repeats and swaps. The count of five guards
    // against two equally incomplete lists.
    expect(paged).toEqual(allReels);
    expect(allReels).toHaveLength(5);
  }
});

test.each([
  ['of 90 KB', { filter: 'x'.repeat(90_000) }],
  ['with a number as stickers', { stickers: 5 }],
  ['with a list in a sticker', { stickers: [{ text: ['x'] }] }],
  ['that is a string', '{}'],
])('rejects reel metadata %s', async (_, metadata) => {
  // Owner and file are valid here, so the metadata alone causes the refusal, and all four cases
  // get the same message.
  const { error } = await author.client
    .from('reels')
    .insert({ user_id: author.id, media_url: author.file('look.mp4'), metadata });
  expect(error?.message).toBe('invalid input: metadata is too large or of another form');
});

test('a reel shows the stored title of its event', async () => {
  // The client sends "Free beer" in both cases. With an event, that event's title replaces it;
  // without one, it becomes null, so a made-up title is never stored.
  const post = async (event_id: string | null) => {
    const row = { user_id: author.id, media_url: author.file('t.mp4'), event_id, event_title: 'Free beer' };
    return (await author.client.from('reels').insert(row).select('event_title').single()).data;
  };
  expect([await post(event), await post(null)]).toEqual([{ event_title: 'Rooftop' }, { event_title: null }]);
});

test("deletes a reel's files unless another reel uses them", async () => {
  const files = ['gone.mp4', 'gone.jpg', 'kept.jpg'];
  // The file records are inserted directly, as no upload takes place, with author as their owner.
  for (const name of files)
    await backend.sql(
      `insert into storage.objects (bucket_id, name, owner_id) values ('event-media', $1, $2)`,
      [`${author.folder}/${name}`, author.id],
    );
  // The order of files decides the roles: gone.mp4 is the media, gone.jpg the thumbnail and
  // kept.jpg the cover.
  const [media_url, thumbnail_url, cover_url] = files.map((name) => author.file(name));
  const id = await reel({ media_url, thumbnail_url, cover_url });
  // Uses the first reel's cover as its media, so the search for other uses has to compare
  // different columns, not just cover with cover.
  await reel({ media_url: cover_url });
  // Marking the reel as deleted is enough to release its files; the row itself isn't removed.
  await author.client.from('reels').update({ is_deleted: true }).eq('id', id);
  const deletedFiles = (await (await backend.service()).rpc('dropped_files', { p_limit: 9 })).data;
  expect(deletedFiles.map(({ name }: any) => name.split('/').pop()).sort()).toEqual(['gone.jpg', 'gone.mp4']);
});

test("authors can edit a reel's caption or delete it, but can't change its stats", async () => {
  const createdReel = await author.client
    .from('reels')
    .insert({
      user_id: author.id,
      media_url: author.file('clip.mp4'),
      caption: 'One',
      like_count: 900,
      auto_hidden: true,
    })
    .select('id, like_count, auto_hidden')
    .single();
  // The insert succeeds, but the author's own values for the counter and the hidden flag are
  // replaced by 0 and false.
  expect(createdReel.data).toMatchObject({ like_count: 0, auto_hidden: false });
  const id = createdReel.data!.id;
  // These three results aren't examined, since an update or delete that a policy filters out can
  // succeed without touching a row. The stored row read further down proves that none of them had
  // an effect.
  await author.client.from('reels').update({ view_count: 900 }).eq('id', id);
  await stranger.client.from('reels').update({ caption: 'Mine now' }).eq('id', id);
  await stranger.client.from('reels').delete().eq('id', id);
  expect(
    (await stranger.client.rpc('update_reel_caption', { p_reel_id: id, p_caption: 'Mine' })).error?.code,
  ).toBe('42501');
  // The file is the stranger's own, but the reel names author as its owner, which must be refused.
  expect(
    (await stranger.client.from('reels').insert({ user_id: author.id, media_url: stranger.file('x.mp4') }))
      .error,
  ).toBeTruthy();
  expect(await stored('reels', id)).toMatchObject({ caption: 'One', view_count: 0 });
  // The function cuts the caption instead of refusing it: 700 characters are stored as 500.
  await author.client.rpc('update_reel_caption', { p_reel_id: id, p_caption: 'y'.repeat(700) });
  // Asking for the id back shows that the author can still read the row once it's marked as
  // deleted; without that right the update would return nothing or fail.
  const down = await author.client.from('reels').update({ is_deleted: true }).eq('id', id).select('id');
  expect(down.data).toEqual([{ id }]);
  expect(await stored('reels', id)).toMatchObject({ caption: 'y'.repeat(500), is_deleted: true });
});

test('counts likes, views and comments once per user, even simultaneous ones', async () => {
  const [id, other] = [await reel(), await reel()];
  const fan = await backend.person('fan');
  const crowd = [author, goer, visitor, stranger, fan, admin];
  // Sends 6 × 3 = 18 requests at once. Each user likes the reel in two ways, through the table and
  // through the function, which must count as one like: 6, not 12.
  const responses = await Promise.all(
    crowd.flatMap(({ client, id: user_id }, index) => [
      client.from('reel_likes').upsert({ reel_id: id, user_id }, { onConflict: 'reel_id,user_id' }),
      client.rpc('increment_reel_like', { p_reel_id: id, p_user_id: user_id }),
      client.from('reel_views').upsert(
        (index % 2 ? [id, other] : [other, id]).map((reel_id) => ({ reel_id, viewer_id: user_id })),
        { onConflict: 'reel_id,viewer_id', ignoreDuplicates: true },
      ),
    ]),
  );
  expect(responses.flatMap(({ error }) => error ?? [])).toEqual([]);
  expect(await stored('reels', id)).toMatchObject({ like_count: 6, view_count: 6 });
  // The second call finds no like to remove, so the count falls from 6 to 5 and not to 4.
  await goer.client.rpc('decrement_reel_like', { p_reel_id: id, p_user_id: goer.id });
  await goer.client.rpc('decrement_reel_like', { p_reel_id: id, p_user_id: goer.id });
  expect(await stored('reels', id)).toMatchObject({ like_count: 5 });
  expect((await goer.client.from('reel_likes').select('id').eq('reel_id', id)).data).toEqual([]);

  // A like or view can't be moved to another reel, which would falsify the counts.
  const third = await reel();
  // The attempted moves change nothing. Deleting the visitor's like takes the count from 5 to 4,
  // and inserting a view that already exists leaves the views at 6.
  await visitor.client.from('reel_likes').update({ reel_id: third }).eq('reel_id', id);
  await visitor.client.from('reel_likes').delete().eq('user_id', visitor.id);
  await visitor.client.from('reel_views').update({ reel_id: third }).eq('reel_id', id);
  await visitor.client.from('reel_views').insert({ reel_id: id, viewer_id: visitor.id });
  expect(await stored('reels', third)).toMatchObject({ like_count: 0 });
  expect(await stored('reels', id)).toMatchObject({ like_count: 4, view_count: 6 });
});

test('shows a rated reel only to users known to be old enough', async () => {
  // Born on 1 January, a person has already had this year's birthday whenever the test runs, so
  // years(15) is fifteen all year and never still fourteen.
  const years = (count: number) => ({ birth_date: `${new Date().getFullYear() - count}-01-01` });
  const ages: [string, Record<string, unknown>][] = [
    ['fifteen', years(15)],
    ['sixteen', years(16)],
    ['grown', { birth_year: new Date().getFullYear() - 30 }],
    ['ageless', { birth_year: null }],
  ];
  const viewers = await Promise.all(ages.map(([name, born]) => backend.person(name, born)));
  // A changed birthday takes effect after 30 days.
  const older = await viewers[0].client.from('profiles').update(years(30)).eq('id', viewers[0].id);
  // The change is accepted, but the first viewer must still be treated as fifteen in all checks
  // below.
  expect(older.error).toBeNull();
  // The poster's own age is unknown, which shows below that authors see their reels whatever the
  // rating.
  const poster = await backend.person('poster', { birth_year: null });
  for (const { id } of viewers) await backend.insert('follows', { follower_id: id, following_id: poster.id });
  const rated = (min_age: number | null) =>
    backend.insert('reels', { user_id: poster.id, media_url: 'clip', caption: '#rated', min_age });
  const ids = await Promise.all([null, 13, 16, 18].map(rated));
  // With one comment per reel, the number of visible comments equals the number of visible reels,
  // so one expected number fits all five queries.
  for (const reel_id of ids)
    await backend.insert('reel_comments', { reel_id, user_id: goer.id, body: 'Nice' });

  const queriesAs = (client: Client) => [
    client.from('reels').select('id').in('id', ids),
    client.rpc('watch_reels', { p_ids: ids }),
    client.rpc('watch_reels', { p_hashtag: '#rated' }),
    client.rpc('watch_reels', { p_hashtag: '#rated', p_tab: 'trending' }),
    client.from('reel_comments').select('id').in('reel_id', ids),
  ];
  const readVisible = async (client: Client) =>
    (await Promise.all(queriesAs(client))).map(({ data }: { data: any }) => data.length);
  const clients = [backend.guest(), ...[...viewers, poster].map(({ client }) => client)];
  // In the order guest, fifteen, sixteen, grown, ageless, poster. The ratings are none, 13, 16 and
  // 18: a guest or a user of unknown age gets the first two, fifteen also gets two, sixteen gets
  // three, and grown, known by birth year alone, gets four.
  expect(await Promise.all(clients.map(readVisible))).toEqual(
    [2, 2, 3, 4, 2, 4].map((count) => Array(5).fill(count)),
  );
  const followed = async ({ client }: Person) =>
    (await client.rpc('crew_activity', { p_kinds: ['reel'] })).data.length;
  expect(await Promise.all(viewers.map(followed))).toEqual([2, 3, 4, 2]);

  // Tries to record a view of the reel rated 18, which succeeds only for grown. The refusals have
  // to come from the table itself, as the reel's id is known here.
  const view = async ({ client, id: viewer_id }: Person) =>
    (await client.from('reel_views').insert({ reel_id: ids[3], viewer_id })).error?.code;
  expect(await Promise.all(viewers.map(view))).toEqual(['42501', '42501', undefined, '42501']);
});

test("users can't like, save, view or report a reel they can't see", async () => {
  const [open, own] = [await reel(), await reel({ visibility: 'private' })];
  const comment_id = await backend.insert('reel_comments', { reel_id: open, user_id: goer.id, body: 'Nice' });
  // Runs six actions and returns their error codes, undefined for success. The last one likes a
  // comment on the open reel, whichever reel_id is passed.
  const tryActions = async ({ client, id: user_id }: Person, reel_id: string) => {
    const responses = await Promise.all([
      client.from('reel_likes').insert({ reel_id, user_id }),
      client.rpc('increment_reel_like', { p_reel_id: reel_id, p_user_id: user_id }),
      client.from('saved_reels').insert({ reel_id, user_id }),
      client.from('reel_views').insert({ reel_id, viewer_id: user_id }),
      client.from('reel_reports').insert({ reel_id, reporter_id: user_id, reason: 'spam' }),
      client.from('reel_comment_likes').insert({ comment_id, user_id }),
    ]);
    return responses.map(({ error }) => error?.code);
  };
  expect(await tryActions(blocked, open)).toEqual(Array(6).fill('42501'));
  // Stranger can't see the private reel, so five actions fail; the sixth concerns the open reel
  // and is allowed.
  expect(await tryActions(stranger, own)).toEqual([...Array(5).fill('42501'), undefined]);
  expect([(await stored('reels', open)).like_count, (await stored('reels', own)).like_count]).toEqual([0, 0]);
});

test.each([
  ['somebody', 30],
  ['a 15-year-old friend', 15],
])("an alias whose comment was removed by %s can't comment on their reels for a day", async (_, years) => {
  // Adding the age to the names keeps them unique across the two runs, which share one database.
  const [dancer, ghost, fan] = await Promise.all(
    ['calm_dancer', 'loud_commenter', 'dancers_fan'].map((name) => backend.person(name + years)),
  );
  await backend.sql(`update profiles set birth_date = now() - $2 * interval '1 year' where id = $1`, [
    dancer.id,
    years,
  ]);
  for (const [one, other] of [
    [dancer, ghost],
    [ghost, dancer],
  ])
    await backend.insert('follows', { follower_id: one.id, following_id: other.id });
  // Two reels by the dancer and one by author, to tell a ban from one reel, from one person's
  // reels and from all reels apart.
  const reels = [await reel({ user_id: dancer.id }), await reel({ user_id: dancer.id }), await reel()];
  const change = (who: Person, identity_mode: string) =>
    who.client.from('profiles').update({ identity_mode }).eq('id', who.id).throwOnError();
  await change(dancer, 'ghost');
  // Made between the two mode changes, so this reel is anonymous although its author is public
  // again afterwards.
  const hidden = await reel({ user_id: dancer.id });
  await change(dancer, 'public');
  const comment = async (who: Person, reel_id: string) =>
    (await who.client.from('reel_comments').insert({ reel_id, user_id: who.id, body: 'I am outside' })).error
      ?.message;
  // Deletes as the reel's author. Expecting exactly one row also proves that the comment before it
  // was stored, as the results of those calls aren't checked.
  const takeOff = async () => {
    const { data } = await dancer.client.from('reel_comments').delete().eq('reel_id', reels[0]).select('id');
    expect(data).toHaveLength(1);
  };
  await comment(fan, reels[0]);
  await takeOff();
  expect(await comment(fan, reels[1])).toBeUndefined(); // public authors can be blocked instead
  await change(ghost, 'ghost');
  await comment(ghost, reels[0]);
  await takeOff();
  const bannedError = expect.stringContaining('has removed your comments');
  expect([
    await comment(ghost, reels[0]),
    await comment(ghost, reels[1]),
    await comment(ghost, reels[2]),
    await comment(ghost, hidden), // a refusal would reveal whose reel it is
  ]).toEqual([bannedError, bannedError, undefined, undefined]);
  // The ban holds for the alias only: under the public name, the same person can comment on the
  // same reel again.
  await change(ghost, 'public');
  expect(await comment(ghost, reels[0])).toBeUndefined();
});

test.each([
  ['public', 'ghost'],
  ['ghost', 'public'],
])("an alias stays banned when the reel's author changes from %s to %s", async (first, secondMode) => {
  const [dancer, ghost] = await Promise.all(
    ['dancer', 'commenter'].map((name) => backend.person(`${first}_${name}`)),
  );
  const tonight = await backend.insert('events', { author_id: author.id, title: 'Tonight' });
  // The commenter is in the event's team, which can see the reel while its author is in ghost mode.
  await backend.insert('event_roles', { event_id: tonight, user_id: ghost.id, role: 'moderator' });
  const reel_id = await reel({ user_id: dancer.id, event_id: tonight });
  const change = (who: Person, identity_mode: string) =>
    who.client.from('profiles').update({ identity_mode }).eq('id', who.id).throwOnError();
  const comment = async () =>
    (await ghost.client.from('reel_comments').insert({ reel_id, body: 'I am outside' })).error?.message;
  // The order matters: both modes are set before the comment, the removal happens in the author's
  // first mode, and only then does the author switch. The ban has to survive that switch in either
  // direction.
  await change(ghost, 'ghost');
  await change(dancer, first);
  expect(await comment()).toBeUndefined();
  await dancer.client.from('reel_comments').delete().eq('reel_id', reel_id).throwOnError();
  await change(dancer, secondMode);
  expect(await comment()).toContain('has removed your comments');
});

test('comments are refused across blocks, stored once and deletable by both authors', async () => {
  const id = await reel();
  const comment = { id: randomUUID(), reel_id: id, user_id: goer.id, body: 'Sharp' };
  const refused = await blocked.client
    .from('reel_comments')
    .insert({ reel_id: id, user_id: blocked.id, body: 'x' });
  // The error is the same as for a missing reel.
  expect(refused.error?.message).toBe('new row violates row-level security policy for table "reel_comments"');
  // The insert is accepted, but the 50 likes are dropped, as the stored row shows. The later
  // update of the body has no effect either.
  expect((await goer.client.from('reel_comments').insert({ ...comment, like_count: 50 })).error).toBeNull();
  await goer.client.from('reel_comments').update({ body: 'Changed' }).eq('id', comment.id);
  expect(await stored('reel_comments', comment.id)).toMatchObject({ body: 'Sharp', like_count: 0 });
  const { data: commentId } = await visitor.client.rpc('add_reel_comment', {
    p_reel_id: id,
    p_user_id: visitor.id,
    p_body: 'True',
  });
  // The first of the two permitted deletions, by the commenter. It leaves one comment, hence the
  // comment_count of 1 below.
  await visitor.client.from('reel_comments').delete().eq('id', commentId);
  await stranger.client
    .from('reel_comment_likes')
    .upsert({ comment_id: comment.id, user_id: stranger.id }, { onConflict: 'comment_id,user_id' });
  expect(await stored('reel_comments', comment.id)).toMatchObject({ like_count: 1 });
  expect(await stored('reels', id)).toMatchObject({ comment_count: 1 });
  // Stranger wrote neither the reel nor the comment, so this deletes nothing, while the same
  // request from the reel's author works.
  await stranger.client.from('reel_comments').delete().eq('id', comment.id);
  expect(await stored('reel_comments', comment.id)).toBeTruthy();
  await author.client.from('reel_comments').delete().eq('id', comment.id);
  expect(await stored('reels', id)).toMatchObject({ comment_count: 0 });
});

test('hides comments between blocked users, except on anonymous reels', async () => {
  const [poster, pest] = await backend.people('newcomer', 'pest');
  const hide = (mode: string) =>
    backend.sql('update profiles set identity_mode = $2 where id = $1', [poster.id, mode]);
  // The mode at the moment of creation decides whether a reel is anonymous, so the two mode
  // changes have to enclose the second insert.
  const named = await reel({ user_id: poster.id });
  await hide('ghost');
  const alias = await reel({ user_id: poster.id });
  await hide('public');
  for (const p_reel_id of [named, alias])
    await pest.client
      .rpc('add_reel_comment', { p_reel_id, p_user_id: pest.id, p_body: 'I know where you live' })
      .throwOnError();
  // Reads as a third person who isn't part of the block. Losing comments on the anonymous reel as
  // well would link its author to the block, so its count has to stay at 1.
  const read = async () => {
    const lists = [named, alias].map((p_reel_id) => stranger.client.rpc('read_reel_comments', { p_reel_id }));
    return (await Promise.all(lists)).map(({ data }) => data.length);
  };
  expect(await read()).toEqual([1, 1]);
  // A block works in both directions. It's lifted at the end of each round, so the second round
  // starts from [1, 1] and tests its own block.
  for (const [blocker_id, blocked_id] of [
    [poster.id, pest.id],
    [pest.id, poster.id],
  ]) {
    const id = await backend.insert('user_blocks', { blocker_id, blocked_id });
    expect(await read()).toEqual([0, 1]);
    // On the anonymous reel, the author can delete the comment, but doesn't see the commenter's name.
    const { data: own } = await poster.client.rpc('read_reel_comments', { p_reel_id: alias });
    expect(own).toMatchObject([{ profiles: { identity_mode: 'ghost' } }]);
    await backend.sql('delete from user_blocks where id = $1', [id]);
    expect(await read()).toEqual([1, 1]);
  }
});

test('counts only comments that others can see', async () => {
  const [id, spammer] = [await reel(), await backend.person('spammer')];
  for (const who of [goer, spammer, spammer])
    await who.client
      .rpc('add_reel_comment', { p_reel_id: id, p_user_id: who.id, p_body: 'Look' })
      .throwOnError();
  // Returns the count shown with the reel and the number of comments listed. They must agree, or a
  // reel would promise comments that nobody finds.
  const readCounts = async () => {
    const [reels, comments] = await Promise.all([
      stranger.client.rpc('watch_reels', { p_ids: [id] }),
      stranger.client.rpc('read_reel_comments', { p_reel_id: id }),
    ]);
    return [reels.data[0].comment_count, comments.data.length];
  };
  expect(await readCounts()).toEqual([3, 3]);
  // Goer wrote one comment and spammer two, so removal takes 3 down to 1, and restoring the
  // account brings both back.
  await backend.sql('select app.remove_person($1)', [spammer.id]);
  expect(await readCounts()).toEqual([1, 1]);
  await backend.sql('select app.restore_person($1)', [spammer.id]);
  expect(await readCounts()).toEqual([3, 3]);
});

test("five reports hide a reel, and its author can't see them", async () => {
  const id = await reel();
  const report = ({ client, id: reporter_id }: Person, reason = 'spam') =>
    client
      .from('reel_reports')
      .upsert({ reel_id: id, reporter_id, reason }, { onConflict: 'reel_id,reporter_id' });
  const crowd = [goer, visitor, stranger, witness];
  // Four people report twice at the same time. The conflict key turns the second report into an
  // update, so there are four reports and the reel stays visible; goer's changed reason adds none
  // either.
  await Promise.all([...crowd, ...crowd].map((person) => report(person)));
  await report(goer, 'misleading');
  expect(await stored('reels', id)).toMatchObject({ auto_hidden: false });
  // The author gets an empty list and no error, which doesn't tell whether reports exist.
  expect((await author.client.from('reel_reports').select()).data).toEqual([]);
  await report(admin);
  expect(await stored('reels', id)).toMatchObject({ auto_hidden: true });
  // A select without columns returns one empty row per match, so the length is the number of
  // reports: five, not ten.
  expect(await backend.sql('select from reel_reports where reel_id = $1', [id])).toHaveLength(5);
});

// The ids don't exist yet when this table is built, so "x" and "other" are replaced inside the
// test.
test.each([
  ['increment_reel_like', { p_reel_id: 'x', p_user_id: 'other' }],
  ['decrement_reel_like', { p_reel_id: 'x', p_user_id: 'other' }],
  ['save_reel', { p_reel_id: 'x', p_user_id: 'other' }],
  ['unsave_reel', { p_reel_id: 'x', p_user_id: 'other' }],
  ['add_reel_comment', { p_reel_id: 'x', p_user_id: 'other', p_body: 'x' }],
])('%s refuses to act for another user', async (name, args) => {
  // "other" becomes the author's id, while stranger makes the call. "x" is replaced only under
  // p_reel_id, so a comment's body stays "x". The id put there is an event's, so the refusal has
  // to come before any complaint about the reel.
  const callArgs = Object.fromEntries(
    Object.entries(args).map(([key, value]) => [
      key,
      value === 'other' ? author.id : value === 'x' && key === 'p_reel_id' ? event : value,
    ]),
  );
  expect((await stranger.client.rpc(name, callArgs)).error?.message).toBe(
    'permission denied: not your account',
  );
  expect((await backend.guest().rpc(name, callArgs)).error?.code).toBe('42501');
});

test('reads only the first page of any number of reels', async () => {
  await backend.sql(
    `insert into reels (user_id, media_url, event_id) select $1, 'clip', $2 from generate_series(1, 5000)`,
    [author.id, event],
  );
  // Refreshes the table statistics after the bulk insert, so that the planner knows of the 5,000
  // rows.
  await backend.sql('analyze reels');
  for (const tab of ['foryou', 'trending']) {
    // Function tracking has to be on before watch_reels runs, so page reads from told, which sets
    // it for this transaction. The calls of are_pictures_hidden then show how many reels were
    // examined: fewer than 300 for 30 shown, where a check of all reels would need thousands.
    const [{ shown, asked: callCount }] = await backend.sql(
      `with told as materialized (select set_config('track_functions', 'pl', true)),
         page as materialized (select count(*)::integer as shown from told, watch_reels($1, p_limit => 30))
       select shown, pg_stat_get_xact_function_calls('app.are_pictures_hidden'::regproc)::integer as asked from page`,
      [tab],
    );
    expect([shown, callCount < 300]).toEqual([30, true]);
  }
  // Removes the bulk rows, along with other reels of the shared event.
  await backend.sql(`delete from reels where event_id = $1`, [event]);
});

test('erasing the accounts deletes their reels, likes and comments', async () => {
  await reel({ event_id: event });
  await backend.sql('delete from auth.users');
  for (const table of [
    'reels',
    'reel_likes',
    'reel_views',
    'reel_comments',
    'reel_reports',
    'stories',
    'story_views',
    'activity_feed',
  ]) {
    // The table's name is part of the comparison so that a failure tells which table still has
    // rows.
    expect([table, await backend.sql(`select id from ${table}`)]).toEqual([table, []]);
  }
});
