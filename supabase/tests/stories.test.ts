/*
 * Checks who can read, post, reshare, mark and report stories by acting as several people and then
 * comparing what each of them can read. People, their follows and one block are created once,
 * while stories are deleted before each test. Other changes stay: a follow added by one test or a
 * profile switched to ghost mode is still there for the next. Stories enter either through a
 * person's client, where the rules for users apply, or through backend.insert, which lets a test
 * choose an older creation time.
 */
import { type Person, startBackend, type TestBackend } from '../../server/testing';

/**
 * The readers below need nothing but a client, so a guest can be passed as well, wrapped in an
 * object.
 */
type Client = Pick<Person, 'client'>;

let backend: TestBackend;
let author: Person;
let follower: Person;
let stranger: Person;
let blocked: Person;
let ghost: Person;

const HOUR = 3_600_000;
/**
 * Fractions are allowed: 24.1 gives a moment six minutes past a full day.
 */
const hoursAgo = (hours: number) => new Date(Date.now() - hours * HOUR);

/** Returns the file names of the stories that a user can read. */
const readStoryFiles = async ({ client }: Client) =>
  ((await client.from('stories').select('media_url')).data ?? [])
    .map(({ media_url }) => media_url.split('/').pop())
    .sort();
/**
 * Returns null when the call fails, as it does for a guest, and an empty list when there is
 * nothing to show.
 */
const ringsOf = async ({ client }: Client) => (await client.rpc('story_rings')).data;
/**
 * The row is spread after user_id and could override it. The query itself is returned, so callers
 * can either read the error or chain throwOnError.
 */
const post = ({ id, client }: Person, row: Record<string, unknown>) =>
  client
    .from('stories')
    .insert({ user_id: id, ...row })
    .select()
    .single();

beforeAll(async () => {
  backend = await startBackend();
  [author, follower, stranger, blocked, ghost] = await backend.people(
    'author',
    'follower',
    'stranger',
    'blocked',
    'ghost',
  );
  // The follower follows the author and the ghost, and the blocked user follows the author. Nobody
  // follows the stranger yet, and neither the stranger nor the ghost follows anybody.
  await backend.sql('insert into follows (follower_id, following_id) values ($1, $2), ($1, $3), ($4, $2)', [
    follower.id,
    author.id,
    ghost.id,
    blocked.id,
  ]);
  await backend.insert('user_blocks', { blocker_id: author.id, blocked_id: blocked.id });
}, 120_000);
// Stored views have to disappear along with their stories, since later tests expect story_views to
// hold nothing but their own rows.
beforeEach(() => backend.sql(`delete from stories`));
afterAll(() => backend?.stop());

test('signed-in users see a story for a day, except across a block', async () => {
  // The expiry sent for this story is decades away, yet others no longer see it once it is older
  // than a day.
  await backend.insert('stories', {
    user_id: author.id,
    media_url: 'yesterday',
    created_at: hoursAgo(24.1),
    expires_at: '2090-01-01T00:00Z',
  });
  const { data: story } = await post(author, {
    media_url: author.file('bar.jpg'),
    created_at: '2090-01-01T00:00Z',
    expires_at: '2090-01-01T00:00Z',
  });
  // Both dates sent by the client were in 2090. The story gets the current time instead and ends
  // exactly 24 hours later, so nobody can keep a story up longer.
  expect(Math.abs(Date.parse(story.created_at) - Date.now())).toBeLessThan(60_000);
  expect(Date.parse(story.expires_at) - Date.parse(story.created_at)).toBe(24 * HOUR);
  // The author still reads the expired story, while the follower and the stranger get just the
  // fresh one. The stranger follows nobody, so reading doesn't depend on a follow.
  expect({
    author: await readStoryFiles(author),
    follower: await readStoryFiles(follower),
    stranger: await readStoryFiles(stranger),
    blocked: await readStoryFiles(blocked),
    guest: await readStoryFiles({ client: backend.guest() }),
  }).toEqual({
    author: ['bar.jpg', 'yesterday'],
    follower: ['bar.jpg'],
    stranger: ['bar.jpg'],
    blocked: [],
    guest: [],
  });
  expect([await ringsOf(blocked), await ringsOf({ client: backend.guest() })]).toEqual([[], null]);

  // Neither the author's attempt to swap the picture nor the stranger's attempt to delete the
  // story may have an effect. Their results aren't checked, just what the follower reads
  // afterwards.
  await author.client
    .from('stories')
    .upsert({ id: story.id, user_id: author.id, media_url: author.file('x.jpg') });
  await stranger.client.from('stories').delete().eq('id', story.id);
  expect(await readStoryFiles(follower)).toEqual(['bar.jpg']);
});

test("story_rings lists the user's own first, then by newest unseen", async () => {
  // Rings show the people one follows, so the stranger needs this follow to appear in the list.
  await backend.sql('insert into follows (follower_id, following_id) values ($1, $2)', [
    follower.id,
    stranger.id,
  ]);
  const ids: string[] = [];
  // The stories are inserted one after another, so ids has the same order: 0 is the follower's
  // own, 1 and 2 are the author's, 3 is the stranger's and 4 has expired.
  for (const [person, hours] of [
    [follower, 9],
    [author, 5],
    [author, 1],
    [stranger, 3],
    [stranger, 30],
  ] as const) {
    ids.push(
      await backend.insert('stories', { user_id: person.id, media_url: 'x', created_at: hoursAgo(hours) }),
    );
  }
  const rings = async () =>
    (await ringsOf(follower)).map((ring: Record<string, unknown>) => [
      ring.username,
      ring.count,
      ring.unseen,
    ]);
  // Returns how many stories were newly marked. For the five ids further down that is 2, because
  // two were marked before and one has expired, and repeating the call gives 0.
  const mark = async (p_story_ids: string[]) =>
    (await follower.client.rpc('mark_stories_seen', { p_story_ids, p_viewer_id: follower.id })).data;

  expect(await mark([ids[0], ids[1]])).toBe(2);
  // The author's unseen story is one hour old and the stranger's three, so the author comes first.
  // The stranger's count is 1 because the expired story is left out.
  expect(await rings()).toEqual([
    ['follower', 1, 0],
    ['author', 2, 1],
    ['stranger', 1, 1],
  ]);
  // Expired stories can't be marked as seen, but don't prevent marking the others.
  expect([await mark(ids), await mark(ids)]).toEqual([2, 0]);
  expect((await rings()).map(([, , unseen]: unknown[]) => unseen)).toEqual([0, 0, 0]);
  // The follower's views don't change what the stranger has seen. The author is missing here
  // because the stranger doesn't follow them.
  expect(await ringsOf(stranger)).toMatchObject([{ username: 'stranger', count: 1, unseen: 1 }]);
});

test('a story can be reshared by its viewers, but stays hidden from users its author blocked', async () => {
  const media_url = author.file('bar.jpg');
  await backend.insert('storage.objects', {
    bucket_id: 'event-media',
    name: `${author.folder}/bar.jpg`,
    owner_id: author.id,
  });
  // The author hasn't posted this picture yet, so nobody else can use it, even though the file
  // exists.
  const early = await post(stranger, { media_url });
  await post(author, { media_url });
  // The author's story is up now, but the block keeps this user from resharing it.
  const across = await post(blocked, { media_url });
  const passedOn = await post(stranger, { media_url, caption: '↻ via @author' });
  // After the original has expired and been deleted, its reshares stay and can be reshared.
  await backend.sql('update stories set created_at = $2 where user_id = $1', [author.id, hoursAgo(49)]);
  // The original was aged to 49 hours first. Removing an expired story leaves its reshares, while
  // removing a live one further down takes them along.
  await backend.sql('delete from stories where user_id = $1', [author.id]);
  // The author has no story left at this point, so this one rests on the stranger's reshare.
  const lateReshare = await post(follower, { media_url });
  expect([early, across, passedOn, lateReshare].map(({ error }) => error?.message ?? 'stored')).toEqual([
    'invalid input: pictures come from your own uploads',
    'invalid input: pictures come from your own uploads',
    'stored',
    'stored',
  ]);
  // The blocked user isn't blocked by either resharer, so the empty list comes from the block by
  // the picture's author.
  expect([await readStoryFiles(ghost), await readStoryFiles(blocked)]).toEqual([['bar.jpg', 'bar.jpg'], []]);

  // Deleting the author's last copy deletes all reshares.
  const ownStories = [await post(author, { media_url }), await post(author, { media_url })];
  const remove = ({ data }: (typeof ownStories)[0]) =>
    author.client.from('stories').delete().eq('id', data.id);
  await remove(ownStories[0]);
  // Three copies remain: the two reshares and the author's second post.
  expect(await readStoryFiles(ghost)).toHaveLength(3);
  await remove(ownStories[1]);
  expect(await readStoryFiles(ghost)).toEqual([]);
});

test("a friend's reshare of an undiscoverable user reaches only common followers", async () => {
  const [wary, friend] = await backend.people('wary_author', 'their_friend');
  // A refused write would leave the profile discoverable and the test without meaning, so
  // throwOnError makes it fail here.
  await wary.client.from('profiles').update({ is_discoverable: false }).eq('id', wary.id).throwOnError();
  for (const { id } of [friend, follower])
    await backend.insert('follows', { follower_id: id, following_id: wary.id });
  const name = `${wary.folder}/face.jpg`;
  await backend.insert('storage.objects', { bucket_id: 'event-media', name, owner_id: wary.id });
  const media_url = wary.file('face.jpg');
  await post(wary, { media_url }).throwOnError();
  await post(friend, { media_url, caption: '↻ via @wary_author' }).throwOnError();
  // The follower follows the wary author but not the friend, and still reads both copies. The
  // stranger doesn't follow the author and sees neither, not even the friend's copy.
  expect(await Promise.all([friend, follower, stranger].map(readStoryFiles))).toEqual([
    ['face.jpg', 'face.jpg'],
    ['face.jpg', 'face.jpg'],
    [],
  ]);
});

test('deleting a reported story deletes its reshares, but keeps the evidence', async () => {
  const name = `${author.folder}/rude.jpg`;
  await backend.insert('storage.objects', { bucket_id: 'event-media', name, owner_id: author.id });
  const media_url = author.file('rude.jpg');
  const { data: story } = await post(author, { media_url, caption: 'Look at her' });
  const { data: passedOn } = await post(stranger, { media_url });
  const report = ({ id, client }: Person) =>
    client.from('reports').insert({
      reporter_id: id,
      target_type: 'story',
      target_id: story.id,
      reason: 'Inappropriate content',
    });
  // A story hidden by a block can't be reported either, and the answer doesn't reveal that it
  // exists.
  expect((await report(blocked)).error?.message).toMatch('this is no longer here');
  expect((await report(follower)).error).toBeNull();
  const readDeletedFiles = () =>
    backend.sql('select row_id from app.file_deletion_queue where name = $1', [name]);

  // Removing a reshare must not queue the file, because the original still shows it.
  await stranger.client.from('stories').delete().eq('id', passedOn.id);
  expect([await readStoryFiles(follower), await readDeletedFiles()]).toEqual([['rude.jpg'], []]);
  // A new reshare is needed so that the next deletion has one to take along.
  await post(stranger, { media_url });
  await author.client.from('stories').delete().eq('id', story.id);
  // The file is queued once, under the id of the author's story and not that of the reshare.
  expect([await readStoryFiles(follower), await readDeletedFiles()]).toEqual([[], [{ row_id: story.id }]]);
  // The words and the picture were kept because of the report, which had to come before the
  // deletion.
  expect(await backend.sql('select kind, words, pictures from app.reported_content_snapshots')).toEqual([
    { kind: 'story', words: 'Look at her', pictures: [media_url] },
  ]);
  expect(await backend.sql('select to_bucket from files_to_move(9) where name = $1', [name])).toEqual([
    { to_bucket: 'held' },
  ]);
});

test('hides the stories and views of users in ghost mode', async () => {
  const { data: ghostStory } = await post(ghost, { media_url: ghost.file('roof.jpg') });
  const { data: watched } = await post(author, { media_url: author.file('bar.jpg') });
  const mark = (who: Person, p_story_ids: string[]) =>
    who.client.rpc('mark_stories_seen', { p_story_ids, p_viewer_id: who.id });
  await mark(ghost, [watched.id]);
  await mark(follower, [watched.id]);
  const viewers = async () => (await author.client.from('story_views').select('viewer_id')).data?.length;
  const readVisible = async () => [
    await readStoryFiles(follower),
    (await ringsOf(follower)).map(({ id }: { id: string }) => id),
    await viewers(),
  ];
  // This first reading is the baseline: the later drop from 2 viewers to 1 comes from the mode
  // alone, as no view is deleted in between.
  expect(await readVisible()).toEqual([['bar.jpg', 'roof.jpg'], [author.id, ghost.id], 2]);
  await ghost.client.from('profiles').update({ identity_mode: 'ghost' }).eq('id', ghost.id);
  expect(await readVisible()).toEqual([['bar.jpg'], [author.id], 1]);
  // Ghost mode hides the story from others but not from its owner.
  expect(await readStoryFiles(ghost)).toEqual(['bar.jpg', 'roof.jpg']);
  // A view in ghost mode stays hidden after the user leaves it.
  const next = await backend.insert('stories', { user_id: author.id, media_url: 'late.jpg' });
  await mark(ghost, [next]);
  await ghost.client.from('profiles').update({ identity_mode: 'public' }).eq('id', ghost.id);
  expect((await author.client.from('story_views').select('viewer_id').eq('story_id', next)).data).toEqual([]);
  // Hidden again, so that the stranger's attempt to mark the ghost's story below counts 0.
  await ghost.client.from('profiles').update({ identity_mode: 'ghost' }).eq('id', ghost.id);
  expect((await mark(stranger, [ghostStory.id])).data).toBe(0);
});

test("a stored view can't be moved to a story hidden from the user", async () => {
  const [open, over] = [
    await backend.insert('stories', { user_id: author.id, media_url: 'new' }),
    await backend.insert('stories', { user_id: author.id, media_url: 'old', created_at: hoursAgo(25) }),
  ];
  // The view is sent with a date in 2090, but the stored one lies in the past, so the client's
  // date isn't used.
  await follower.client.from('story_views').insert({ story_id: open, created_at: '2090-01-01' });
  // The target story has expired and couldn't be marked directly, so moving an existing view to it
  // must not work as a detour.
  await follower.client.from('story_views').update({ story_id: over }).eq('viewer_id', follower.id);
  expect(await backend.sql('select story_id, created_at < now() as is_past from story_views')).toEqual([
    { story_id: open, is_past: true },
  ]);
});

test("users can't post or mark stories in another name or with foreign files", async () => {
  const { data: story } = await post(author, { media_url: author.file('bar.jpg') });
  const { client, id } = stranger;
  // These queries aren't sent until they are awaited, so the loop below runs them one at a time.
  // The keys name the case in a failed comparison.
  const attempts = {
    'another’s name': client
      .from('stories')
      .insert({ user_id: author.id, media_url: stranger.file('x.jpg') }),
    'another’s folder': client.from('stories').insert({ user_id: id, media_url: author.file('private.jpg') }),
    'a foreign address': client
      .from('stories')
      .insert({ user_id: id, media_url: 'https://elsewhere.example/x.jpg' }),
    'a function, another’s name': client.rpc('create_story', { p_user_id: author.id, p_url: 'x' }),
    'another’s view': client.from('story_views').insert({ story_id: story.id, viewer_id: follower.id }),
    'another’s views': client.rpc('mark_stories_seen', {
      p_story_ids: [story.id],
      p_viewer_id: follower.id,
    }),
    'a view across a block': blocked.client
      .from('story_views')
      .insert({ story_id: story.id, viewer_id: blocked.id }),
    'a guest’s look': backend.guest().rpc('story_rings'),
  };
  for (const [name, attempt] of Object.entries(attempts)) {
    // An error is required here. A call that quietly did nothing would fail the test.
    expect([name, Boolean((await attempt).error)]).toEqual([name, true]);
  }
  // The author's own story is the one row left, so none of the refused calls stored anything
  // before failing.
  expect(await backend.sql('select id from stories')).toEqual([{ id: story.id }]);
  expect(await backend.sql('select id from story_views')).toEqual([]);
});
