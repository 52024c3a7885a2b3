import { randomUUID } from 'node:crypto';
import { startBackend, type TestBackend } from '../../server/testing';

type Person = Awaited<ReturnType<TestBackend['person']>>;

let backend: TestBackend;
let author: Person;
let goer: Person;
let visitor: Person;
let stranger: Person;
let blocked: Person;
let admin: Person;
let event: string;

const stored = async (table: string, id: string) =>
  (await backend.sql(`select * from ${table} where id = $1`, [id]))[0];
const reel = (row: Record<string, unknown> = {}) =>
  backend.insert('reels', { user_id: author.id, media_url: 'clip', ...row });

beforeAll(async () => {
  backend = await startBackend();
  [author, goer, visitor, stranger, blocked, admin] = await Promise.all(
    ['author', 'goer', 'visitor', 'stranger', 'blocked', 'admin'].map((name) => backend.person(name)),
  );
  await backend.sql(`update profiles set role = 'admin' where id = $1`, [admin.id]);
  await backend.sql(`update profiles set created_at = created_at - interval '4 days'`);
  event = await backend.insert('events', { author_id: author.id, title: 'Rooftop' });
  await backend.insert('event_rsvps', { event_id: event, user_id: goer.id, status: 'going' });
  await backend.insert('event_rsvps', { event_id: event, user_id: stranger.id, status: 'maybe' });
  await backend.insert('live_checkins', { event_id: event, user_id: visitor.id });
  await backend.insert('user_blocks', { blocker_id: author.id, blocked_id: blocked.id });
}, 120_000);
afterAll(() => backend?.stop());

test('listeners hear of the reels they may see', async () => {
  const heard: Record<string, string[]> = { goer: [], stranger: [] };
  await Promise.all(
    Object.entries({ goer, stranger }).map(
      ([name, { client }]) =>
        new Promise<void>((resolve, reject) => {
          client
            .channel('reels_feed_rt')
            .on('postgres_changes', { event: 'INSERT', schema: 'public', table: 'reels' }, (change) =>
              heard[name].push(change.new.caption),
            )
            .subscribe((state) => (state === 'SUBSCRIBED' ? resolve() : reject(new Error(state))));
        }),
    ),
  );
  await reel({ caption: 'mine', visibility: 'private' });
  await reel({ caption: 'ours', visibility: 'attendees', event_id: event });
  await reel({ caption: 'all' });
  for (
    let tries = 0;
    tries < 100 && !(heard.goer.includes('all') && heard.stranger.includes('all'));
    tries++
  ) {
    await new Promise((resolve) => setTimeout(resolve, 30));
  }
  expect(heard).toEqual({ goer: ['ours', 'all'], stranger: ['all'] });
  await Promise.all([goer, stranger].map(({ client }) => client.removeAllChannels()));
});

test.each<[string, () => Record<string, unknown>, string]>([
  ['public', () => ({ visibility: 'public' }), 'guest author goer visitor stranger blocked admin'],
  ['without a visibility', () => ({}), 'guest author goer visitor stranger blocked admin'],
  ['private', () => ({ visibility: 'private' }), 'author admin'],
  ['for attendees', () => ({ visibility: 'attendees', event_id: event }), 'author goer visitor admin'],
  ['for attendees of no event', () => ({ visibility: 'attendees' }), 'author admin'],
  ['held back', () => ({ auto_hidden: true }), 'author admin'],
  ['deleted', () => ({ is_deleted: true }), 'author admin'],
])('a reel %s, asked for by id, and its comments', async (_, columns, expected) => {
  const id = await reel(columns());
  await backend.insert('reel_comments', { reel_id: id, user_id: goer.id, body: 'Nice' });
  const everyone = { guest: { client: backend.guest() }, author, goer, visitor, stranger, blocked, admin };
  const seers = async (table: string, column: string) => {
    const names = [];
    for (const [name, { client }] of Object.entries(everyone)) {
      if ((await client.from(table).select('id').eq(column, id)).data?.length) names.push(name);
    }
    return names.join(' ');
  };
  expect([await seers('reels', 'id'), await seers('reel_comments', 'reel_id')]).toEqual([expected, expected]);
});

test('authors edit the caption and take a reel down; figures and other people’s reels stay', async () => {
  const posted = await author.client
    .from('reels')
    .insert({
      user_id: author.id,
      media_url: author.file('clip.mp4'),
      caption: 'One',
      like_count: 900,
      auto_hidden: true,
    })
    .select()
    .single();
  expect(posted.data).toMatchObject({ like_count: 0, auto_hidden: false });
  const id = posted.data.id;
  await author.client.from('reels').update({ view_count: 900 }).eq('id', id);
  await stranger.client.from('reels').update({ caption: 'Mine now' }).eq('id', id);
  await stranger.client.from('reels').delete().eq('id', id);
  expect(
    (await stranger.client.rpc('update_reel_caption', { p_reel_id: id, p_caption: 'Mine' })).error?.code,
  ).toBe('42501');
  expect(
    (await stranger.client.from('reels').insert({ user_id: author.id, media_url: stranger.file('x.mp4') }))
      .error,
  ).toBeTruthy();
  expect(await stored('reels', id)).toMatchObject({ caption: 'One', view_count: 0 });
  await author.client.rpc('update_reel_caption', { p_reel_id: id, p_caption: 'y'.repeat(700) });
  const down = await author.client
    .from('reels')
    .update({ is_deleted: true })
    .eq('id', id)
    .eq('user_id', author.id)
    .select('id');
  expect(down.data).toEqual([{ id }]);
  expect(await stored('reels', id)).toMatchObject({ caption: 'y'.repeat(500), is_deleted: true });
});

test('likes, views and comments count once a person, also all at once', async () => {
  const [id, other] = [await reel(), await reel()];
  const crowd = [author, goer, visitor, stranger, blocked, admin];
  const answers = await Promise.all(
    crowd.flatMap(({ client, id: user_id }, at) => [
      client.from('reel_likes').upsert({ reel_id: id, user_id }, { onConflict: 'reel_id,user_id' }),
      client.rpc('increment_reel_like', { p_reel_id: id, p_user_id: user_id }),
      client.from('reel_views').upsert(
        (at % 2 ? [id, other] : [other, id]).map((reel_id) => ({ reel_id, viewer_id: user_id })),
        { onConflict: 'reel_id,viewer_id', ignoreDuplicates: true },
      ),
    ]),
  );
  expect(answers.flatMap(({ error }) => error ?? [])).toEqual([]);
  expect(await stored('reels', id)).toMatchObject({ like_count: 6, view_count: 6 });
  await goer.client.rpc('decrement_reel_like', { p_reel_id: id, p_user_id: goer.id });
  await goer.client.rpc('decrement_reel_like', { p_reel_id: id, p_user_id: goer.id });
  expect(await stored('reels', id)).toMatchObject({ like_count: 5 });
  expect((await goer.client.from('reel_likes').select('id').eq('reel_id', id)).data).toEqual([]);

  // Moved to another reel, a like would be taken from that one, and a view could be counted again.
  const third = await reel();
  await visitor.client.from('reel_likes').update({ reel_id: third }).eq('reel_id', id);
  await visitor.client.from('reel_likes').delete().eq('user_id', visitor.id);
  await visitor.client.from('reel_views').update({ reel_id: third }).eq('reel_id', id);
  await visitor.client.from('reel_views').insert({ reel_id: id, viewer_id: visitor.id });
  expect(await stored('reels', third)).toMatchObject({ like_count: 0 });
  expect(await stored('reels', id)).toMatchObject({ like_count: 4, view_count: 6 });
});

test('comments: refused across a block, kept when sent again, removed by the commenter or the reel’s author', async () => {
  const id = await reel();
  const comment = { id: randomUUID(), reel_id: id, user_id: goer.id, body: 'Sharp' };
  const refused = await blocked.client
    .from('reel_comments')
    .insert({ reel_id: id, user_id: blocked.id, body: 'x' });
  expect(refused.error?.message).toBe('permission denied: not possible with this person');
  expect((await goer.client.from('reel_comments').upsert({ ...comment, like_count: 50 })).error).toBeNull();
  expect((await goer.client.from('reel_comments').upsert({ ...comment, body: 'Changed' })).error).toBeNull();
  expect(await stored('reel_comments', comment.id)).toMatchObject({ body: 'Sharp', like_count: 0 });
  await stranger.client
    .from('reel_comment_likes')
    .upsert({ comment_id: comment.id, user_id: stranger.id }, { onConflict: 'comment_id,user_id' });
  expect(await stored('reel_comments', comment.id)).toMatchObject({ like_count: 1 });
  expect(await stored('reels', id)).toMatchObject({ comment_count: 1 });
  await stranger.client.from('reel_comments').delete().eq('id', comment.id);
  expect(await stored('reel_comments', comment.id)).toBeTruthy();
  await author.client.from('reel_comments').delete().eq('id', comment.id);
  expect(await stored('reels', id)).toMatchObject({ comment_count: 0 });
});

test('five people’s complaints hold a reel back, its author never sees them', async () => {
  const id = await reel();
  const report = ({ client, id: reporter_id }: Person, reason = 'spam') =>
    client
      .from('reel_reports')
      .upsert({ reel_id: id, reporter_id, reason }, { onConflict: 'reel_id,reporter_id' });
  const crowd = [goer, visitor, stranger, blocked];
  await Promise.all([...crowd, ...crowd].map((person) => report(person)));
  await report(goer, 'misleading');
  expect(await stored('reels', id)).toMatchObject({ auto_hidden: false });
  expect((await author.client.from('reel_reports').select()).data).toEqual([]);
  await report(admin);
  expect(await stored('reels', id)).toMatchObject({ auto_hidden: true });
  expect((await admin.client.from('reel_reports').select('reason').eq('reel_id', id)).data).toHaveLength(5);
});

test.each([
  ['increment_reel_like', { p_reel_id: 'x', p_user_id: 'other' }],
  ['decrement_reel_like', { p_reel_id: 'x', p_user_id: 'other' }],
  ['save_reel', { p_reel_id: 'x', p_user_id: 'other' }],
  ['unsave_reel', { p_reel_id: 'x', p_user_id: 'other' }],
  ['add_reel_comment', { p_reel_id: 'x', p_user_id: 'other', p_body: 'x' }],
])('%s refuses to act for somebody else', async (name, args) => {
  const given = Object.fromEntries(
    Object.entries(args).map(([key, value]) => [
      key,
      value === 'other' ? author.id : value === 'x' && key === 'p_reel_id' ? event : value,
    ]),
  );
  expect((await stranger.client.rpc(name, given)).error?.message).toBe('permission denied: not your account');
  expect((await backend.guest().rpc(name, given)).error?.code).toBe('42501');
});

test('deleting the accounts leaves nothing of theirs behind', async () => {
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
    expect([table, await backend.sql(`select id from ${table}`)]).toEqual([table, []]);
  }
});
