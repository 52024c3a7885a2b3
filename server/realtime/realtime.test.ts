/*
 * Runs one backend with a diary table, column grants and row policies, and checks through real
 * clients, plain HTTP and a raw socket what each listener receives. All tests share that backend
 * and its table, and the serial id carries on from test to test, so the first test must stay the
 * first to insert: it expects id 1. Events arrive asynchronously, so handlers collect them in
 * arrays, which the tests poll with `until` before comparing.
 */
import { randomBytes } from 'node:crypto';
import type { RealtimeChannel } from '@supabase/supabase-js';
import WebSocket from 'ws';
import { signToken } from '../callers';
import { dataFolder } from '../cluster';
import { localSecrets } from '../settings';
import { startBackend, type TestBackend } from '../testing';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startBackend();
  // `secret` is left out of the column grant, and the read policy shows a row only to its owner.
  // On private topics, a signed-in user may receive on `club_` plus their own id and on `hall`,
  // but may send only where the topic starts with `club_`. The allowed and refused cases below
  // come from the gap between these two policies.
  await backend.sql(`
    create table public.diary (id serial primary key, owner uuid, page int, text text, secret text);
    alter table public.diary enable row level security;
    revoke all on public.diary from anon, authenticated;
    grant select (id, owner, page, text) on public.diary to authenticated;
    create policy read on public.diary for select using (owner = auth.uid());
    alter publication supabase_realtime add table public.diary;
    create function public.is_member() returns boolean language sql as
      $$ select realtime.topic() = 'club_' || auth.uid()::text or realtime.topic() = 'hall' $$;
    create policy test_receive on realtime.messages for select to authenticated using (public.is_member());
    create policy test_send on realtime.messages for insert to authenticated with check (realtime.topic() like 'club_%');
  `);
}, 60_000);
afterAll(() => backend.stop());

/**
 * Settles on the first status other than CLOSED; later statuses can't change a settled promise.
 */
const joined = (channel: RealtimeChannel) =>
  new Promise<string>((resolve) => channel.subscribe((status) => status !== 'CLOSED' && resolve(status)));

/**
 * Polls up to 100 times, 30 ms apart, so it gives up after about 3 seconds. The final `expect`
 * turns a timeout into a failed test.
 */
const until = async (test: () => boolean) => {
  for (let i = 0; i < 100 && !test(); i++) await new Promise((resolve) => setTimeout(resolve, 30));
  expect(test()).toBe(true);
};

test('sends row changes only to permitted listeners, without hidden columns', async () => {
  const owner = await backend.person('owner');
  const stranger = await backend.person('stranger');
  // The keys are channel names: `owner` and `page` are two channels of the same person.
  const received: Record<string, any[]> = { owner: [], page: [], stranger: [], guest: [] };
  const listen = (who: Pick<typeof owner, 'client'>, name: string, filter?: string) => {
    const channel = who.client
      .channel(name)
      .on(
        'postgres_changes',
        { event: '*', schema: 'public', table: 'diary', ...(filter && { filter }) },
        (change) => received[name].push(change),
      );
    return joined(channel);
  };
  expect(
    await Promise.all([
      listen(owner, 'owner'),
      listen(owner, 'page', 'page=eq.2'),
      listen(stranger, 'stranger'),
      // Signed-out users can't read the table, which must not affect the other listeners.
      listen({ client: backend.guest() }, 'guest'),
    ]),
  ).toEqual(Array(4).fill('SUBSCRIBED'));

  await backend.sql(
    `insert into diary (owner, page, text, secret) values ($1, 1, 'a "quoted" day', 'hush')`,
    [owner.id],
  );
  // Each change is awaited before the next statement runs, so that indexes 0, 1 and 2 are the
  // insert, the update and the delete.
  await until(() => received.owner.length === 1);
  await backend.sql('update diary set page = 2');
  await until(() => received.owner.length === 2);
  await backend.sql('delete from diary');
  await until(() => received.owner.length === 3);
  expect(received.owner[0]).toMatchObject({
    eventType: 'INSERT',
    new: { id: 1, page: 1, text: 'a "quoted" day' },
  });
  // Searches the events of all four channels, old rows included.
  expect(JSON.stringify(received)).not.toContain('hush');
  expect(received.owner[1].old).toEqual({ id: 1 });
  // The insert has page 1 and fails `page=eq.2`, while the update to page 2 passes. The delete
  // arrives although its old row has no page to compare.
  expect(received.page.map((change) => change.eventType)).toEqual(['UPDATE', 'DELETE']);
  // Deletes reach all listeners, with only the key.
  expect(received.stranger).toMatchObject([{ eventType: 'DELETE', old: { id: 1 } }]);
  // `toMatchObject` tolerates extra properties, so the keys need a check of their own.
  expect(Object.keys(received.stranger[0].old)).toEqual(['id']);
});

test('rejects a subscription that could never receive anything', async () => {
  const { client } = await backend.person('listener');
  // `many(3)` gives `page=in.(0,1,2)`, because a template literal joins an array with commas.
  const many = (count: number) => `page=in.(${Array.from({ length: count }, (_, page) => page)})`;
  const attempts: [table: string, filter: string | undefined, status: string][] = [
    ['diary', many(100), 'SUBSCRIBED'],
    ['diary', many(101), 'CHANNEL_ERROR'],
    ['diary', 'mood=eq.good', 'CHANNEL_ERROR'],
    // A filter on a hidden column could disclose its value by trial and error.
    ['diary', 'secret=eq.hush', 'CHANNEL_ERROR'],
    ['diary', 'page~1', 'CHANNEL_ERROR'],
    ['client_errors', undefined, 'CHANNEL_ERROR'],
    ['nowhere', undefined, 'CHANNEL_ERROR'],
  ];
  for (const [table, filter, status] of attempts) {
    const channel = client
      .channel(`${table} ${filter?.slice(0, 20)}`)
      .on('postgres_changes', { event: '*', schema: 'public', table, filter }, () => {});
    // Table and filter stand on both sides so that a failure shows which attempt it was.
    expect([table, filter, await joined(channel)]).toEqual([table, filter, status]);
    // Both `many` filters start with the same 20 characters, so these attempts share a channel
    // name. The first channel has to be gone before the second one opens.
    await client.removeChannel(channel);
  }
});

test("omits long values that didn't change", async () => {
  const { id, client } = await backend.person('novelist');
  const received: object[] = [];
  // The owner filter keeps other tests' rows out, and the event type skips the insert.
  const rows = { event: 'UPDATE' as const, schema: 'public', table: 'diary', filter: `owner=eq.${id}` };
  await joined(client.channel('novel').on('postgres_changes', rows, (change) => received.push(change.new)));
  // 5000 random bytes become 10,000 hex characters, which can't be compressed below 5000 bytes.
  // Postgres therefore stores the value outside the row, and an update that leaves it alone
  // doesn't put it into the change stream.
  const text = randomBytes(5000).toString('hex');
  const entry = await backend.insert('diary', { owner: id, page: 1, text });
  await backend.sql('update diary set page = 2 where id = $1', [entry]);
  await backend.sql('update diary set text = $2 where id = $1', [entry, `${text}!`]);
  await until(() => received.length === 2);
  // The first update changed only the page, so its event has no `text` at all; the second one
  // carries the new value in full.
  expect(received).toEqual([
    { id: entry, owner: id, page: 2 },
    { id: entry, owner: id, page: 2, text: `${text}!` },
  ]);
});

test('restricts broadcasts and presence of private topics by policy', async () => {
  const member = await backend.person('member');
  const otherUser = await backend.person('other');
  // The topic contains the member's id, so the receive policy admits the member and refuses the
  // other user.
  const topic = `club_${member.id}`;
  const open = (who: typeof member, name = topic) =>
    who.client.channel(name, { config: { private: true, presence: { key: who.id } } });
  const received: any[] = [];
  const first = open(member).on('broadcast', { event: 'hello' }, (message) => received.push(message.payload));
  // Registered before joining, since the client decides from its presence handlers whether to
  // request presence in the join.
  first.on('presence', { event: 'sync' }, () => {});
  expect(await joined(first)).toBe('SUBSCRIBED');
  expect(await joined(open(otherUser))).toBe('CHANNEL_ERROR');

  const second = (await backend.person('phone')).client;
  // This client now acts with the member's token, like a second device of the same user. Its own
  // presence key keeps its entry apart from that of the first channel.
  await second.realtime.setAuth(member.token);
  const phone = second.channel(topic, { config: { private: true, presence: { key: 'phone' } } });
  expect(await joined(phone)).toBe('SUBSCRIBED');
  await phone.send({ type: 'broadcast', event: 'hello', payload: { text: 'Sawubona' } });
  await phone.httpSend('hello', { text: 'over http' });
  await until(() => received.length === 2);
  expect(received.map(({ text }) => text)).toEqual(['Sawubona', 'over http']);

  await phone.track({ typing: true });
  await until(() => Boolean(first.presenceState().phone));
  expect(first.presenceState().phone).toMatchObject([{ typing: true }]);
  // Leaving the channel must remove the presence entry without an explicit untrack.
  await second.removeAllChannels();
  await until(() => !first.presenceState().phone);

  // This user may receive the hall's messages, but not send any.
  const hall = open(otherUser, 'hall');
  expect(await joined(hall)).toBe('SUBSCRIBED');
  // `hall` passes the receive policy but not the `club_` pattern of the send policy.
  await expect(hall.httpSend('hello', {})).rejects.toThrow('Unauthorized');
});

test('closes a private channel to guests', async () => {
  // Both policies are granted to `authenticated` alone, so a guest can't even join the topic that
  // is open to all signed-in users.
  const channel = backend.guest().channel('hall', { config: { private: true } });
  expect(await joined(channel)).toBe('CHANNEL_ERROR');
});

test('stops sending when the token has expired', async () => {
  const { id, token, client } = await backend.person('sleeper');
  const { jwtSecret } = localSecrets(dataFolder());
  // The socket gets a token that lasts 2 seconds, while `say` keeps using the person's regular
  // token. Only the listener expires, not the sender.
  await client.realtime.setAuth(await signToken(jwtSecret, { sub: id, role: 'authenticated' }, 2));
  const topic = `club_${id}`;
  const received: string[] = [];
  const channel = client.channel(topic, { config: { private: true } });
  expect(
    await joined(channel.on('broadcast', { event: 'hello' }, ({ payload }) => received.push(payload.text))),
  ).toBe('SUBSCRIBED');
  const say = async (text: string) => {
    const response = await fetch(`${backend.url}/realtime/v1/api/broadcast`, {
      method: 'POST',
      headers: { authorization: `Bearer ${token}`, 'content-type': 'application/json' },
      body: JSON.stringify({ messages: [{ topic, event: 'hello', payload: { text }, private: true }] }),
    });
    expect(response.status).toBe(202);
  };
  await say('early');
  await until(() => received.length === 1);
  await new Promise((resolve) => setTimeout(resolve, 2100));
  await say('late');
  // An event that must not arrive can't be polled for, so this allows it time to show up.
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(received).toEqual(['early']);
});

test('limits the memory used by large rows and slow readers', async () => {
  const { id, client } = await backend.person('hoarder');
  const received: string[] = [];
  const rows = { event: 'INSERT' as const, schema: 'public', table: 'diary' };
  await joined(
    client.channel('rows').on('postgres_changes', rows, (change) => received.push(change.new.text)),
  );
  await backend.sql(`insert into diary (owner, text) select $1, text from unnest($2::text[]) text`, [
    id,
    ['x'.repeat(1_100_000), 'small'],
  ]);
  // The oversized row is the first in the list, so only the small one getting through shows that
  // the large one was skipped and the stream went on.
  await until(() => received.length === 1);
  expect(received).toEqual(['small']);

  const address = backend.url.replace('http', 'ws');
  const socket = new WebSocket(`${address}/realtime/v1/websocket?apikey=${backend.anonKey}&vsn=2.0.0`);
  let isClosed = false;
  socket.on('close', () => {
    isClosed = true;
  });
  socket.on('open', () => socket.send('["1","1","realtime:flood","phx_join",{"config":{}}]'));
  // The first message answers the join. Pausing earlier could start the flood before the channel
  // has a member.
  await new Promise((resolve) => socket.once('message', resolve));
  socket.pause();
  // Nine messages of about 1 MB in seven requests make some 63 MB, well beyond the 32 MB that the
  // server buffers for one socket.
  const messages = Array(9).fill({ topic: 'flood', event: 'x', payload: { text: 'x'.repeat(1_000_000) } });
  for (let i = 0; i < 7; i++) {
    await fetch(`${backend.url}/realtime/v1/api/broadcast`, {
      method: 'POST',
      headers: { apikey: backend.anonKey, 'content-type': 'application/json' },
      body: JSON.stringify({ messages }),
    });
  }
  // A paused socket doesn't notice its end; it must read on before `close` is emitted.
  socket.resume();
  await until(() => isClosed);
});
