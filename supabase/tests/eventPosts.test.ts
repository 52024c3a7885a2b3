/*
 * Starts one test backend for the file and checks what the database accepts from signed-in users
 * and guests for votes, echoes, requests, reactions and likes. The setup hook fills shared
 * variables with two users, two events, an echo and a request; the last four belong to a third
 * user, the host. Tests act through a user's own client where the rules of the database matter,
 * and use backend.insert or backend.sql to prepare state or read it directly. They share the two
 * events, so rows that one test leaves on them can change the counts another one reads.
 */
import { randomUUID } from 'node:crypto';
import { type Person, startBackend, type TestBackend } from '../../server/testing';
import { REACTION_LIST } from '../../src/ui/reactions';

let backend: TestBackend;
let anna: Person;
let ben: Person;
let event: string;
let other: string;
let echo: string;
let request: string;

// Starting the backend can take longer than the default limit for a hook, so this one gets 60
// seconds. The inserts return ids, which later rows need as references, hence the fixed order of
// users, events, then echo and request.
beforeAll(async () => {
  backend = await startBackend();
  const host = await backend.person('host');
  [anna, ben] = await backend.people('anna', 'ben');
  // Promise.all keeps the order of its input, so event is the first title and other the second,
  // whichever insert finishes first.
  [event, other] = await Promise.all(
    ['Rooftop jazz', 'Cellar jazz'].map((title) => backend.insert('events', { author_id: host.id, title })),
  );
  echo = await backend.insert('echoes', { event_id: event, user_id: host.id, body: 'Loud!' });
  request = await backend.insert('pulse_requests', { event_id: event, user_id: host.id, content: 'Encore' });
}, 60_000);
// If the start fails, backend is still undefined. The optional call then does nothing instead of
// adding a TypeError to the real error.
afterAll(() => backend?.stop());

type Row = Record<string, unknown>;
/**
 * Builds two replies that name each other as parent. The ids are chosen here, because each row has
 * to know the other's id before either exists, and both go into one insert.
 */
const circle = (): Row[] => {
  const [firstId, two] = [randomUUID(), randomUUID()];
  const reply = (id: string, parent_id: string) => ({ id, parent_id, event_id: event, body: 'Round' });
  return [reply(firstId, two), reply(two, firstId)];
};

// The rows are functions because test.each reads this table while the file loads, before the setup
// hook has run. Plain objects would hold undefined ids, and the inserts would fail for the wrong
// reason.
test.each<[string, string, () => Row | Row[]]>([
  [
    'vote on the crowd for another user',
    'event_crowd_votes',
    () => ({ event_id: event, user_id: anna.id, level: 3 }),
  ],
  [
    'rate an event for another user',
    'event_ratings',
    () => ({ event_id: event, user_id: anna.id, rating: 1 }),
  ],
  ['post an echo for another user', 'echoes', () => ({ event_id: event, user_id: anna.id, body: 'Boo' })],
  ['like an echo for another user', 'echo_likes', () => ({ echo_id: echo, user_id: anna.id })],
  [
    'post a request for another user',
    'pulse_requests',
    () => ({ event_id: event, user_id: anna.id, content: 'Boo' }),
  ],
  ['vote on a request for another user', 'pulse_votes', () => ({ request_id: request, user_id: anna.id })],
  ['send an invalid crowd level', 'event_crowd_votes', () => ({ event_id: event, level: 4 })],
  ['reply from another event', 'echoes', () => ({ event_id: other, parent_id: echo, body: 'Boo' })],
  ['create a circular thread', 'echoes', circle],
])("users can't %s", async (_, table, row) => {
  // The fingerprint is taken before and after the attempt, so a request that reports an error but
  // still changes the table fails the test too.
  const before = await backend.fingerprint(table);
  expect((await ben.client.from(table).insert(row())).error).not.toBeNull();
  expect(await backend.fingerprint(table)).toBe(before);
});

// Covers two ways to inflate a count: sending the number with the row, and repeating the call that
// raises it.
test('ignores counts sent by clients and counts a like or vote once', async () => {
  const mine = { event_id: event, user_id: ben.id };
  const { data: ownEcho } = await ben.client
    .from('echoes')
    .insert({ ...mine, body: 'Me', likes: 99 })
    .select('id, likes')
    .single()
    .throwOnError();
  // On insert, the sent 99 is replaced by 0 without an error. The update on the next line has to
  // fail instead.
  expect(ownEcho).toMatchObject({ likes: 0 });
  expect((await ben.client.from('echoes').update({ likes: 99 }).eq('id', ownEcho.id)).error).not.toBeNull();
  // Anna likes, likes again, unlikes and likes. With one like per user the count goes 1, 1, 0, 1;
  // if it rose on each call, it would end at 2.
  for (const name of [
    'increment_echo_like',
    'increment_echo_like',
    'decrement_echo_like',
    'increment_echo_like',
  ])
    await anna.client.rpc(name, { p_echo_id: ownEcho.id });
  const { data: request } = await ben.client
    .from('pulse_requests')
    .insert({ ...mine, content: 'Me', vote_count: 99, is_live: true })
    .select('id, vote_count, is_live')
    .single()
    .throwOnError();
  // A new request starts with one vote instead of the 99 sent, and is_live is reset as well.
  expect(request).toMatchObject({ vote_count: 1, is_live: false });
  // Anna's two calls add one vote, and Ben's adds none, because the count of 1 at the start
  // already stands for the author. So 1 + 1 gives the 2 expected below.
  for (const person of [anna, anna, ben])
    await person.client.rpc('cast_pulse_vote', { p_request_id: request.id, p_user_id: person.id });
  expect(await backend.sql('select likes from echoes where id = $1', [ownEcho.id])).toEqual([{ likes: 1 }]);
  expect(await backend.sql('select vote_count from pulse_requests where id = $1', [request.id])).toEqual([
    { vote_count: 2 },
  ]);
});

test('accepts only the reactions that the app offers', async () => {
  // Sends the keys as rows of one insert, which Postgres stores completely or not at all. The
  // refused call therefore leaves no 'fire' row that could collide with the second call.
  const react = (keys: string[]) =>
    ben.client
      .from('event_reactions')
      .insert(keys.map((reaction_key) => ({ event_id: other, reaction_key })));
  // 23514 is the Postgres code for a violated check constraint, so a refusal for another reason,
  // such as missing rights, doesn't pass.
  expect((await react(['fire', 'k1', 'k2'])).error?.code).toBe('23514');
  expect((await react(REACTION_LIST.map(({ key }) => key))).error).toBeNull();
});

test("a full request board includes new requests and the user's own", async () => {
  const night = await backend.insert('events', { author_id: anna.id, title: 'Jukebox' });
  const createRequest = (who: Person, content: string) =>
    who.client.from('pulse_requests').insert({ event_id: night, user_id: who.id, content }).throwOnError();
  const board = async (who: Person) =>
    (await who.client.rpc('event_requests', { p_event_id: night })).data!.map(({ content }: any) => content);
  await createRequest(anna, 'First');
  for (let at = 0; at < 30; at++) await createRequest(ben, `Liked ${at}`);
  // Sets the votes directly, because real ones would take several more users. The 30 requests with
  // 5 votes then outrank both 'First', which is older than them, and 'Mnike', which is added
  // afterwards.
  await backend.sql(
    `update pulse_requests set vote_count = 5 where event_id = $1 and content like 'Liked%'`,
    [night],
  );
  await createRequest(anna, 'Mnike');
  const visibleRequests = await board(ben);
  // 'Mnike' has no more votes than 'First' but is the newest, so it gets the last place on Ben's
  // board while 'First' drops out. Anna sees both, because she wrote them.
  expect(visibleRequests.at(-1)).toBe('Mnike');
  expect(visibleRequests).not.toContain('First');
  expect(await board(anna)).toEqual(expect.arrayContaining(['First', 'Mnike']));
});

test('requests are anonymous, because their author may be hidden', async () => {
  for (const client of [ben.client, backend.guest()]) {
    expect((await client.from('pulse_requests').select('id').eq('id', request)).data).toEqual([
      { id: request },
    ]);
    // The second selection reaches the author through the joined profile, without naming user_id.
    // It has to fail as well, or the id would be protected in vain.
    for (const columns of ['user_id', 'id, profiles(username)'])
      expect((await client.from('pulse_requests').select(columns)).error).not.toBeNull();
  }
});

test('crowd level counts the latest vote of each user in 45 minutes', async () => {
  const guest = backend.guest();
  const crowd = async (client = guest) => (await client.rpc('event_crowd', { p_event_id: event })).data;
  // A second vote replaces the user's first through the conflict on event and user. The date in
  // 2099 is sent to show that the client's time isn't used: such a vote would otherwise stay
  // recent for decades.
  const vote = (person: Person, level: number) =>
    person.client
      .from('event_crowd_votes')
      .upsert({ event_id: event, level, created_at: '2099-01-01' }, { onConflict: 'event_id,user_id' });
  // Anna's 1 is replaced by her 3, so together with Ben's 3 the total is 2. The exact totals need
  // an event without earlier votes; the refused inserts above leave none.
  await vote(anna, 1);
  await vote(anna, 3);
  await vote(ben, 3);
  expect(await crowd()).toEqual([{ level: 3, total: 2, mine: false }]);
  expect(await crowd(ben.client)).toEqual([{ level: 3, total: 2, mine: true }]);
  // This trigger would overwrite the backdated time, so it is off during the update and on again
  // right after. 46 minutes is just outside the window of 45.
  await backend.sql('alter table event_crowd_votes disable trigger t90_set_created_at');
  await backend.sql(
    `update event_crowd_votes set created_at = now() - interval '46 minutes' where user_id = $1`,
    [ben.id],
  );
  await backend.sql('alter table event_crowd_votes enable trigger t90_set_created_at');
  // Once Ben's vote has expired, it counts neither in the total nor as his own.
  expect(await crowd(ben.client)).toEqual([{ level: 3, total: 1, mine: false }]);
});

test('returns the first Echoes by likes or time, with their parents', async () => {
  // Adds an Echo written the given number of minutes ago. It uses backend.insert, because the
  // tests need times in the past.
  const say = (body: string, minutes: number, row: Row = {}) =>
    backend.insert('echoes', {
      event_id: other,
      user_id: anna.id,
      body,
      created_at: new Date(Date.now() - minutes * 60_000),
      ...row,
    });
  const question = await say('Parking?', 50);
  const reply = await say('Behind the church', 1, { parent_id: question });
  const loved = await say('My MOTHER danced', 30);
  await ben.client.rpc('increment_echo_like', { p_echo_id: loved });
  const first = async (p_newest: boolean) =>
    (await ben.client.rpc('event_echoes', { p_event_id: other, p_newest, p_limit: 1 }).select('id')).data;
  // By likes, the Echo with one like wins. By time, the reply from a minute ago is first and
  // brings its parent with it, so a limit of 1 returns two rows.
  expect(await first(false)).toEqual([{ id: loved }]);
  expect(await first(true)).toEqual([{ id: reply }, { id: question }]);
});

test.each([
  ['event_crowd_votes', { level: 1 }],
  ['pulse_requests', { content: 'Encore' }],
])('a cancelled event accepts no new %s', async (table, row) => {
  const cancelledEvent = await backend.insert('events', {
    author_id: anna.id,
    title: 'Rained off',
    status: 'cancelled',
  });
  const { error } = await ben.client.from(table).insert({ event_id: cancelledEvent, ...row });
  // Compares the whole message, so that a refusal for another reason doesn't count as success.
  expect(error?.message).toBe('permission denied: this event was called off');
});

test('a repeated like, reaction or vote counts once and returns the total', async () => {
  const row = async (table: string, values: Row = {}) =>
    backend.insert(table, { event_id: other, user_id: anna.id, ...values });
  const echo = await row('echoes', { body: 'Who has the torch?' });
  const request = await row('pulse_requests', { content: 'Torch song' });
  const photo = await row('event_gallery', { url: 'https://x/torch.jpg' });
  const picture = await backend.insert('sport_media', {
    event_id: other,
    uploader_id: anna.id,
    media_url: 'https://x/try.jpg',
  });
  const third = await backend.person('third');
  // Each entry holds the function for a tap, the one that takes it back or null, their arguments,
  // and the count that exists before the first tap. That is 1 for votes, since a request starts
  // with its author's. The two reaction functions name their key parameter differently.
  const taps: [on: string, off: string | null, args: (who: Person, on: boolean) => Row, already?: number][] =
    [
      [
        'add_event_reaction',
        'remove_event_reaction',
        (who, on) => ({ p_event_id: other, p_user_id: who.id, [on ? 'p_key' : 'p_reaction_key']: 'crown' }),
      ],
      ['increment_echo_like', 'decrement_echo_like', () => ({ p_echo_id: echo })],
      ['like_photo', 'like_photo', (_, p_on) => ({ p_photo_id: photo, p_on })],
      ['like_match_photo', 'like_match_photo', (_, p_on) => ({ p_photo_id: picture, p_on })],
      ['cast_pulse_vote', null, (who) => ({ p_request_id: request, p_user_id: who.id }), 1],
    ];
  // In this loop, cancelledEvent is the name of the function that takes a tap back, not an event.
  for (const [on, cancelledEvent, args, already = 0] of taps) {
    const results: unknown[] = [];
    const tap = async (who: Person, name: string, isOn: boolean) =>
      results.push((await who.client.rpc(name, args(who, isOn))).data);
    // Ben taps twice and a third user once, which returns 1, 1, 2. Ben then takes his back twice,
    // which returns 1, 1, so the repeat doesn't remove the other user's. For votes the raw results
    // are 2, 2, 3, less the 1 already there.
    for (const who of [ben, ben, third]) await tap(who, on, true);
    if (cancelledEvent) for (const who of [ben, ben]) await tap(who, cancelledEvent, false);
    expect([on, ...results.map((count) => Number(count) - already)]).toEqual([
      on,
      ...[1, 1, 2, 1, 1].slice(0, cancelledEvent ? 5 : 3),
    ]);
    // A guest is refused even when the arguments carry the id of a real user.
    expect((await backend.guest().rpc(on, args(ben, true))).error).not.toBeNull();
  }
});

// The event takes its date from the database's own app.today(), so that it is today there,
// whatever the clock of the test process says.
test('counts only Echoes that others can see', async () => {
  const [suspendedUser, night] = [
    await backend.person('gone_quiet'),
    await backend.insert('events', {
      author_id: anna.id,
      title: 'Loud',
      event_date: (await backend.sql('select app.today()::text as day'))[0].day,
    }),
  ];
  for (const who of [ben, suspendedUser])
    await who.client.from('echoes').insert({ event_id: night, user_id: who.id, body: 'Hi' });
  // Reads the same number from three places: the stored column, the counting function and the
  // length of the list. They must agree after every step.
  const readCounts = async () => {
    const [{ data: row }, counts, echoes] = await Promise.all([
      ben.client.from('events').select('echo_count').eq('id', night).single(),
      ben.client.rpc('event_counts', { p_event_id: night }),
      ben.client.rpc('event_echoes', { p_event_id: night }),
    ]);
    return [row?.echo_count, counts.data.echoes, echoes.data.length];
  };
  expect(await readCounts()).toEqual([2, 2, 2]);
  await suspendedUser.client.rpc('panic_disappear');
  expect(await readCounts()).toEqual([1, 1, 1]);
  await suspendedUser.client.rpc('undo_panic');
  expect(await readCounts()).toEqual([2, 2, 2]);
  // Deletes the Echo while its author is hidden. The count already fell from 2 to 1 when the
  // author disappeared, so the deletion must not lower it again.
  await suspendedUser.client.rpc('panic_disappear');
  await backend.sql('delete from echoes where event_id = $1 and user_id = $2', [night, suspendedUser.id]);
  expect(await readCounts()).toEqual([1, 1, 1]);
});
