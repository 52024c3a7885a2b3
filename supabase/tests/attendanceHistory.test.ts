/*
 * Runs against a real test backend to check what the database lets people see and keep: their own
 * visits, their badge counts and the leaderboard with its live broadcasts. Test people act through
 * their own clients, while set-up and direct inspection go through the backend's insert and sql
 * helpers. One backend and three people are shared by all tests, so rows, scores and blocks left
 * by one test are still there for later ones. The tests therefore depend on their order, and new
 * ones should use a fresh person where exact counts matter.
 */
import { type Person, startBackend, type TestBackend } from '../../server/testing';
import { waitUntil } from '../../src/core/backend/testing';

let backend: TestBackend;
let regular: Person;
/**
 * Reassigned by the first test after it deletes this account; post reads host.id at call time, so
 * later events get the replacement as author.
 */
let host: Person;
let friend: Person;

beforeAll(async () => {
  backend = await startBackend();
  [regular, host, friend] = await backend.people('regular', 'old_host', 'friend');
}, 60_000);
// The optional call covers a failed start, when backend was never assigned and stop would throw
// over the real error.
afterAll(() => backend?.stop());

/**
 * The row is spread last, so a caller can override a default or add a column; an explicit null, as
 * in the badge test, replaces the default too.
 */
const post = (title: string, row: Record<string, unknown> = {}) =>
  backend.insert('events', {
    author_id: host.id,
    title,
    venue_name: 'Old Foundry',
    city: 'Soweto',
    category: 'music',
    event_date: new Date(),
    ...row,
  });
const touchDown = ({ client, id }: Person, p_event_id: string) =>
  client.rpc('check_in_live', { p_event_id, p_user_id: id, p_lat: null, p_lon: null });
const nightsOf = async ({ client }: Pick<Person, 'client'>) => (await client.rpc('my_touchdowns')).data;
const titlesOf = async (who: Person) => (await nightsOf(who)).map(({ title }: any) => title);

describe('own visits', () => {
  test('stay when the host deletes the event or account', async () => {
    const [jazz, soul] = [await post('Jazz'), await post('Soul')];
    await touchDown(regular, jazz);
    await touchDown(regular, soul);
    // Each event also gets an RSVP and an admission, because the test checks those records
    // separately from the Touch Down history.
    for (const event_id of [jazz, soul]) {
      await backend.insert('event_rsvps', { event_id, user_id: regular.id, status: 'going' });
      await backend.insert('event_checkins', { event_id, user_id: regular.id });
    }
    // The two events cover the two cases: Jazz is deleted directly, while Soul is left for the
    // removal of its host's account.
    await backend.sql('delete from events where id = $1', [jazz]);
    await backend.sql('delete from auth.users where id = $1', [host.id]);
    host = await backend.person('new_host');
    // Newest first: Soul was touched down after Jazz, so it leads. The event details must still be
    // readable although the event is gone.
    expect(await nightsOf(regular)).toEqual(
      ['Soul', 'Jazz'].map((title) => ({
        title,
        venue_name: 'Old Foundry',
        city: 'Soweto',
        category: 'music',
        checked_in_at: expect.any(String),
      })),
    );
    // The admissions stay too, and with them the streak and the badges.
    const { data } = await regular.client.from('event_checkins').select('city').eq('user_id', regular.id);
    expect(data).toEqual([{ city: 'Soweto' }, { city: 'Soweto' }]);
    expect((await regular.client.rpc('my_badge_counts')).data).toMatchObject({ admissions: 2 });
  });

  test('are deleted with the Touch Down, except for admitted guests', async () => {
    const visitor = await backend.person('out_and_about');
    const [mistake, party, admitted] = [await post('Mistake'), await post('Party'), await post('Admitted')];
    for (const event of [mistake, party, admitted]) await touchDown(visitor, event);
    await backend.insert('event_rsvps', { event_id: admitted, user_id: visitor.id, status: 'going' });
    await backend.insert('event_checkins', { event_id: admitted, user_id: visitor.id });
    // Withdrawing the live check-in removes Mistake from the history, while Party and Admitted
    // remain for the next step.
    await visitor.client.from('live_checkins').delete().eq('event_id', mistake);
    expect(await titlesOf(visitor)).toEqual(['Admitted', 'Party']);
    await visitor.client.rpc('panic_disappear');
    expect(await titlesOf(visitor)).toEqual([]);
    // Reads the table directly because my_touchdowns is already empty here: the admitted stamp
    // outlives panic_disappear but no longer shows in the visitor's history.
    const stamps = await backend.sql('select title from event_stamps where user_id = $1', [visitor.id]);
    expect(stamps).toEqual([{ title: 'Admitted' }]);
  });

  test('are visible only to the user', async () => {
    await touchDown(regular, await post('Secret'));
    expect(await titlesOf(friend)).toEqual([]);
    // The friend has no visits of their own, so a single returned row would belong to someone
    // else.
    expect((await friend.client.from('event_stamps').select('touched_down_at')).data).toEqual([]);
    const { data } = await friend.client.rpc('passport', { p_user_id: regular.id });
    // Rejects the column name as well as anything shaped like a clock time, such as 21:59, so the
    // time can't slip out under another key.
    expect(JSON.stringify(data)).not.toMatch(/touched_down_at|\d\d:\d\d/);
    expect((await friend.client.rpc('my_badge_counts')).data).toMatchObject({ admissions: 0, answers: 0 });
    // 42501 is the PostgreSQL code for insufficient privilege, so the guest must be refused
    // outright rather than handed an empty result.
    for (const name of ['my_touchdowns', 'my_badge_counts', 'score_board'])
      expect((await backend.guest().rpc(name)).error?.code).toBe('42501');
    await regular.client.from('event_stamps').update({ touched_down_at: '2020-01-01' }).gt('title', '');
    // The update's own result isn't checked; reading back is the proof. Timestamps compare as
    // text, year first, so a stored 2020-01-01 would sort before '2021' and fail. The visit to
    // Secret keeps the list from being empty, which every would accept.
    expect((await nightsOf(regular)).every((night: any) => night.checked_in_at > '2021')).toBe(true);
  });
});

test("badges count RSVPs by the event's start hour and cities by name", async () => {
  const eager = await backend.person('eager');
  // Durban, ' durban ' and 'DURBAN' count as one city, Soweto and Pretoria add two, and the empty
  // and null cities add none, giving 3. The 9:00 row lacks a leading zero, so comparing times as
  // plain text would place it after 22:00.
  const starts = [
    ['21:59', 'Durban'],
    ['22:00', ' durban '],
    ['02:00', 'Soweto'],
    ['9:00', ''],
    ['12:00', null],
    [null, 'DURBAN'],
    [null, 'Pretoria'],
  ];
  for (const [event_time, city] of starts) {
    const event_id = await post('Any', { event_time, city });
    // Even a refusal counts as an answer, hence 7 answers for the seven rows.
    await backend.insert('event_rsvps', { event_id, user_id: eager.id, status: 'not_going' });
  }
  // A withdrawn event still counts in events and supplies most_vibes with its 60, but
  // standing_events stays at 0.
  await backend.insert('events', {
    author_id: eager.id,
    title: 'Withdrawn',
    deleted_at: new Date(),
    vibe_count: 60,
  });
  await backend.insert('follows', { follower_id: eager.id, following_id: friend.id });
  expect((await eager.client.rpc('my_badge_counts')).data).toEqual({
    answers: 7,
    late_answers: 2,
    early_answers: 2,
    cities: 3,
    events: 1,
    standing_events: 0,
    most_vibes: 60,
    following: 1,
    echoes: 0,
    saves: 0,
    admissions: 0,
  });
});

describe('the leaderboard', () => {
  // Returns usernames in the order the server ranks them. A failed call leaves data null, so the
  // map throws instead of passing as an empty board.
  const board = async ({ client }: Person, p_period = 'All-Time') =>
    (await client.rpc('score_board', { p_period })).data.map(({ username }: any) => username);
  const score = (who: Person, to: number) =>
    backend.sql('update profiles set own_score = $2 where id = $1', [who.id, to]);

  /** Collects all broadcasts that a member's open leaderboard receives. */
  async function listen({ client }: Person) {
    // The caller gets this same array, and it keeps filling after listen returns. Empty it in
    // place with length = 0; a new array would be cut off from the handler.
    const received: { kind: string; news: any }[] = [];
    const channel = client.channel('leaderboard_rt', { config: { private: true } });
    // Registered before subscribing so that no early message is missed. A payload maps each kind
    // to an object holding its news, and every kind becomes one entry.
    channel.on('broadcast', { event: 'news' }, ({ payload }: any) => {
      for (const [kind, { news }] of Object.entries<any>(payload)) received.push({ kind, news });
    });
    // Settles on the first state reported, which may be a refusal, so a caller that needs a live
    // channel has to check status.
    const status = await new Promise((resolve) => channel.subscribe((state) => resolve(state)));
    return { heard: received, channel, status };
  }
  const sendBroadcasts = async () => {
    await backend.sql('delete from app.broadcast_log');
    await backend.sql('select tell_news()');
  };

  let leader: Person;
  let ghost: Person;
  let shy: Person;
  let quiet: Person;
  beforeAll(async () => {
    // Ghost, shy and quiet each differ in one privacy setting. Ghost and shy score between leader
    // and friend, so if either leaked, it would appear within the first three names.
    [leader, ghost, shy, quiet] = await backend.people('leader', 'ghostly', 'shy', 'quiet');
    await backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [ghost.id]);
    await backend.sql('update profiles set is_discoverable = false where id = $1', [shy.id]);
    await backend.sql('update profiles set share_events = false where id = $1', [quiet.id]);
    for (const [who, points] of [
      [leader, 900],
      [ghost, 800],
      [shy, 700],
      [friend, 600],
      [regular, 500],
    ] as const)
      await score(who, points);
  });

  test('omits hidden and blocked users, but always shows the caller', async () => {
    expect((await board(friend)).slice(0, 3)).toEqual(['leader', 'friend', 'regular']);
    expect((await board(ghost)).slice(0, 3)).toEqual(['leader', 'ghostly', 'friend']);
    // One block hides both people from each other but not from the friend. It stays in place for
    // the later tests, which read the board as the friend.
    await backend.insert('user_blocks', { blocker_id: leader.id, blocked_id: regular.id });
    expect(await board(regular)).not.toContain('leader');
    expect(await board(leader)).not.toContain('regular');
    expect(await board(friend)).toContain('regular');
  });

  test('lists users who were active in the period', async () => {
    const since = (updated: string, active: string | null) =>
      backend.sql(
        'update profiles set updated_at = now() - $2::interval, last_active_at = now() - $3::interval where id = $1',
        [regular.id, updated, active],
      );
    const readPeriods = async () => {
      const periods = ['Weekly', 'Monthly', 'All-Time'];
      const boards = await Promise.all(periods.map((period) => board(friend, period)));
      return periods.filter((_, index) => boards[index].includes('regular'));
    };
    // Six days falls within the week; eight days drops out of Weekly but stays in Monthly; with no
    // recorded activity and an update 60 days ago, only All-Time is left.
    await since('60 days', '6 days');
    expect(await readPeriods()).toEqual(['Weekly', 'Monthly', 'All-Time']);
    await since('60 days', '8 days');
    expect(await readPeriods()).toEqual(['Monthly', 'All-Time']);
    await since('60 days', null);
    expect(await readPeriods()).toEqual(['All-Time']);
  });

  test('ignores scores written by clients', async () => {
    await friend.client.from('profiles').update({ vibe_score: 9999, own_score: 9999 }).eq('id', friend.id);
    await friend.client.rpc('update_profile', { p_user_id: friend.id, p_updates: { vibe_score: 9999 } });
    // Neither write's result is checked. Had 9999 counted, the friend would have passed the
    // leader's 900 and come first.
    expect((await board(friend))[0]).toBe('leader');
  });

  test('broadcasts visible scores and refetches when a user hides', async () => {
    while ((await backend.sql('select catch_up() as more'))[0].more); // finish pending recalculations first
    const { heard: received, channel } = await listen(friend);
    expect((await listen({ ...friend, client: backend.guest() } as Person)).status).not.toBe('SUBSCRIBED');
    // Ignore earlier broadcasts of the server's own jobs.
    for (const who of [ghost, shy, quiet, leader]) await score(who, 1000);
    await sendBroadcasts();
    // The leader had 900 before, so waiting for exactly 1000 skips older news. The hidden users
    // were changed earlier in the same loop, so their scores were already set when this broadcast
    // went out.
    await waitUntil(() => received.some(({ news }) => news?.[leader.id] === 1000));
    const receivedIds = received.flatMap(({ news }) => Object.keys(news ?? {}));
    for (const who of [ghost, shy, quiet]) expect(receivedIds).not.toContain(who.id);

    received.length = 0;
    await leader.client.from('profiles').update({ identity_mode: 'ghost' }).eq('id', leader.id);
    await sendBroadcasts();
    // Hiding is announced as a separate kind, leaders, after which a fresh read of the board must
    // no longer include the user.
    await waitUntil(() => received.some(({ kind }) => kind === 'leaders'));
    expect(await board(friend)).not.toContain('leader');

    received.length = 0;
    const otherListener = await listen(regular);
    await channel.send({
      type: 'broadcast',
      event: 'scores',
      payload: { number: 1, news: { [friend.id]: 1 } },
    });
    await new Promise((resolve) => setTimeout(resolve, 500));
    expect(otherListener.heard).toEqual([]);
  });
});
