import { type Person, startBackend, type TestBackend } from '../../server/testing';
import { addEvent, daysAhead } from './helpers';

let backend: TestBackend;
let host: Person;

beforeAll(async () => {
  backend = await startBackend();
  host = await backend.person('host');
}, 60_000);
afterAll(() => backend?.stop());

const PARTS = ['stories', 'online', 'out', 'activity', 'moves', 'suggestions', 'birthdays'] as const;
const TODAY = new Date(Date.now() + 2 * 3_600_000).toISOString().slice(5, 10);

const readFeedPeople = async (who: Person) => {
  const { data, error } = await who.client.rpc('feed_people');
  expect(error).toBeNull();
  return data;
};
const follow = (who: Person, whom: Person) =>
  who.client.from('follows').insert({ follower_id: who.id, following_id: whom.id });
const postTomorrow = (author: Person, title: string) =>
  addEvent(backend, author, {
    title,
    event_date: daysAhead(1),
    venue_name: 'Old Foundry',
    city: 'Johannesburg',
  });

/** Creates a user with every kind of activity that the feed shows. */
async function createActiveUser(name: string) {
  const activeUser = await backend.person(name, { birth_date: `1990-${TODAY}` });
  await postTomorrow(activeUser, `Night of ${name}`);
  const row = { event_id: await postTomorrow(host, 'Open night'), user_id: activeUser.id };
  await backend.sql('update profiles set is_online = true, vibe_score = 900 where id = $1', [activeUser.id]);
  await backend.insert('event_rsvps', { ...row, status: 'going' });
  await backend.insert('live_checkins', row);
  await backend.insert('event_checkins', row);
  await backend.insert('stories', { user_id: activeUser.id, media_url: activeUser.file('story_1.jpg') });
  return activeUser;
}

test.each([
  ['open', '', [...PARTS.filter((part) => part !== 'suggestions')], ['suggestions', 'birthdays']],
  ['ghost', `identity_mode = 'ghost'`, [], []],
  ['celebrity', `identity_mode = 'celebrity'`, [], []],
  ['private', 'share_events = false', ['stories', 'online', 'birthdays'], ['suggestions', 'birthdays']],
  ['unlisted', 'is_discoverable = false', ['stories', 'online', 'out', 'activity', 'moves'], []],
  [
    'unseen',
    'show_online = false',
    PARTS.filter((part) => part !== 'suggestions' && part !== 'online'),
    ['suggestions', 'birthdays'],
  ],
  ['gone', 'deleted_at = now()', [], []],
  ['blocking', 'block', [], []],
])(
  'shows mutual followers and strangers only what a user %s shares',
  async (name, values, toMutual, toStranger) => {
    const activeUser = await createActiveUser(`${name}_one`);
    const [mutual, stranger] = [
      await backend.person(`${name}_mutual`),
      await backend.person(`${name}_stranger`),
    ];
    await follow(mutual, activeUser);
    await follow(activeUser, mutual);
    if (values === 'block')
      for (const { id } of [mutual, stranger])
        await activeUser.client.from('user_blocks').insert({ blocker_id: activeUser.id, blocked_id: id });
    else if (values) await backend.sql(`update profiles set ${values} where id = $1`, [activeUser.id]);
    const readVisibleActivity = async (who: Person) => {
      const feed = await readFeedPeople(who);
      return PARTS.filter((part) => JSON.stringify(feed[part]).includes(`${name}_one`));
    };
    expect([await readVisibleActivity(mutual), await readVisibleActivity(stranger)]).toEqual([
      toMutual,
      toStranger,
    ]);
  },
);

test('counts as new only what the list contains', async () => {
  const [me, friend] = [await backend.person('newsreader'), await backend.person('newsmaker')];
  await follow(me, friend);
  await follow(friend, me);
  const event_id = await postTomorrow(host, 'News');
  await backend.insert('event_rsvps', { event_id, user_id: friend.id, status: 'going' });
  await backend.insert('reels', { event_id, user_id: friend.id, media_url: friend.file('clip.mp4') });
  expect((await readFeedPeople(me)).unread).toBe(2);
  await backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [friend.id]);
  expect([
    (await readFeedPeople(me)).unread,
    (await me.client.from('activity_feed').select('id')).data,
  ]).toEqual([0, []]);
});

test('returns full counts, limited lists and no cancelled, past or old activity', async () => {
  const me = await backend.person('reader');
  const [jazz, deletedEvent, over, cancelledEvent] = [
    await postTomorrow(host, 'Jazz'),
    await postTomorrow(host, 'Gone'),
    await postTomorrow(host, 'Over'),
    await postTomorrow(host, 'Off'),
  ];
  await backend.sql('update events set deleted_at = now() where id = $1', [deletedEvent]);
  await backend.sql(
    `update events set event_date = app.today() - 1, event_time = '08:00', end_time = '09:00' where id = $1`,
    [over],
  );
  const friends = await Promise.all([1, 2, 3, 4, 5, 6, 7].map((at) => backend.person(`friend_${at}`)));
  for (const [at, friend] of friends.entries()) {
    await follow(me, friend);
    await follow(friend, me);
    const row = { event_id: jazz, user_id: friend.id };
    await backend.insert('event_rsvps', { ...row, status: at ? 'going' : 'maybe' });
    await backend.insert('live_checkins', {
      ...row,
      checked_in_at: new Date(Date.now() - (at + 0.5) * 3_600_000),
      expires_at: new Date(Date.now() + 3_600_000),
    });
  }
  await backend.sql(
    `insert into event_rsvps (event_id, user_id, status, created_at) values ($1, $2, 'going', now() - interval '3 days')`,
    [over, friends[0].id],
  );
  await backend.insert('event_rsvps', { event_id: cancelledEvent, user_id: friends[1].id, status: 'going' });
  await backend.sql(`update events set status = 'cancelled' where id = $1`, [cancelledEvent]);
  // Only the latest Touch Down counts, and a deleted event doesn't reveal a location.
  await backend.insert('live_checkins', {
    event_id: deletedEvent,
    user_id: friends[5].id,
    checked_in_at: new Date(),
  });
  await backend.insert('stories', {
    user_id: friends[0].id,
    media_url: 'a',
    created_at: new Date(Date.now() - 25 * 3_600_000),
  });
  const seenStory = await backend.insert('stories', { user_id: friends[1].id, media_url: 'b' });
  await backend.insert('stories', { user_id: friends[1].id, media_url: 'c' });
  await backend.insert('story_views', { story_id: seenStory, viewer_id: me.id });
  const { out, moves, stories, activity, has_hosted } = await readFeedPeople(me);
  expect([has_hosted, (await readFeedPeople(host)).has_hosted]).toEqual([false, true]);
  expect([out.count, out.people.map((person: any) => [person.username, person.event?.venue_name])]).toEqual([
    6,
    [['friend_6', undefined], ...[1, 2, 3, 4].map((at) => [`friend_${at}`, 'Old Foundry'])],
  ]);
  expect(moves).toEqual([
    {
      event: expect.objectContaining({ id: jazz, city: 'Johannesburg' }),
      going: 6,
      people: expect.anything(),
    },
  ]);
  expect(moves[0].people).toHaveLength(4);
  expect(stories).toEqual([expect.objectContaining({ username: 'friend_2', count: 2, unseen: 1 })]);
  expect(activity).toHaveLength(6);
  expect(activity[0]).toMatchObject({ kind: 'rsvp', event_id: jazz, title: 'Jazz' });
});

test('returns no people to guests', async () => {
  const { error } = await backend.guest().rpc('feed_people');
  expect(error?.message).toContain('permission denied');
});
