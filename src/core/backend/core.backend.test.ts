import { decodeJwt } from 'jose';
import { signToken } from '../../../server/callers';
import { dataFolder } from '../../../server/cluster';
import { localSecrets } from '../../../server/settings';
import { testBackend, waitUntil } from './testing';

const world = testBackend();
let thandi: Awaited<ReturnType<typeof world.backend.person>>;

beforeAll(async () => {
  thandi = await world.backend.person('thandi');
});

test('reports unexpected errors with stack frames and without personal data', async () => {
  const { setReporter, log } = await import('../log');
  const { report } = await import('./report');
  jest.spyOn(console, 'error').mockImplementation(() => {});
  setReporter((error, tag) => report(tag, error));
  log.error('Feed.read', new TypeError('Failed to fetch'));
  log.error('Crew.join', { message: 'permission denied: this crew is full' });
  const quoting = `"Meet me at 5" from +27 82 555 0199 at -26.2041, "title" and /x?token=abc`;
  log.error('Room.send', new Error(quoting));
  log.error('Room.send', new Error(quoting));
  setReporter(null);
  const rows = await waitUntil(
    () => world.backend.sql('select label, message, context from client_errors'),
    (rows) => rows.length > 0,
  );
  expect(rows).toEqual([
    {
      label: 'Room.send',
      message: '"[TEXT]" from [NUMBER] at [NUMBER], "title" and /x?[QUERY]',
      context: { frames: expect.stringMatching(/^core\.backend\.test\.ts:\d+:\d+/) },
    },
  ]);
});

test('reports repeated errors once a minute, at most forty in total', async () => {
  const { logError } = await import('./errorReport');
  const context = { code: 'x', platform: 'p', email: 'a@b.co', count: 2, nested: {}, note: 'to a@b.co' };
  logError('Feed.load', new Error('no route to thandi@mail.co.za'), context);
  logError('Feed.load', new Error('no route to thandi@mail.co.za'));
  for (let index = 0; index < 45; index++) logError('Other', `failure ${index}`);
  const rows = await waitUntil(
    () => world.backend.sql('select * from client_errors order by created_at'),
    (rows) => rows.length >= 40,
  );
  expect(rows).toHaveLength(40);
  expect(rows.find(({ label }) => label === 'Feed.load')).toMatchObject({
    message: 'no route to [EMAIL]',
    context: { code: 'x', count: 2, note: 'to [EMAIL]' },
    platform: 'web',
    user_id: null,
  });
});

test('stores usage and security events without personal data', async () => {
  await world.app.signIn(thandi);
  const { track } = await import('./usage');
  const { SecurityService } = await import('./security');
  track('');
  track('e'.repeat(60), { eventId: 'e1', username: 'x', lat: 1, count: 3, ok: true, tags: [1], note: null });
  const [used] = await waitUntil(
    () => world.backend.sql('select * from analytics_events'),
    (rows) => rows.length > 0,
  );
  expect(used).toMatchObject({
    event: 'e'.repeat(40),
    props: { eventId: 'e1', count: 3, ok: true },
    user_id: thandi.id,
  });
  await SecurityService.logSecurityEvent(thandi.id, 'AUTH_SIGNOUT', { reason: 'tapped', email: 'a@b.co' });
  expect(await world.backend.sql('select user_id, event_type, details from security_logs')).toEqual([
    {
      user_id: thandi.id,
      event_type: 'AUTH_SIGNOUT',
      details: { event_type: 'AUTH_SIGNOUT', reason: 'tapped' },
    },
  ]);
});

test('refreshes an expired session when the connection returns', async () => {
  const { backendClient, getAccessToken } = await import('./backendClient');
  const { getStoredSession, SESSION_KEY } = await import('./ownSession');
  const { SecurityService } = await import('./security');
  const { sessionStore } = await import('./sessionStore');
  const { auth } = world.app.services;
  const me = { email: 'sipho@example.com', password: 'secret1' };
  expect((await auth.signUp({ ...me, options: { data: { username: 'sipho' } } })).error).toBeNull();
  const runOut = async () => {
    const session = { ...(await getStoredSession()), expires_at: Math.floor(Date.now() / 1000) - 7200 };
    await sessionStore.setItem(SESSION_KEY, JSON.stringify(session));
  };
  const readOwn = () => backendClient.rpc('my_profile').select('username');

  await runOut();
  const requestedPaths: string[] = [];
  const fetchSpy = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input) => {
    requestedPaths.push(new URL(String(input)).pathname);
    throw new TypeError('fetch failed');
  });
  const began = Date.now();
  expect(await readOwn()).toMatchObject({ data: null, status: 0 });
  expect(await SecurityService.validateSession()).toBe(null);
  expect(Date.now() - began).toBeLessThan(1000);
  expect(new Set(requestedPaths)).toEqual(new Set(['/auth/v1/token']));
  fetchSpy.mockRestore();

  const responses = await Promise.all([readOwn(), readOwn()]);
  expect(responses.map(({ data }) => data)).toEqual([[{ username: 'sipho' }], [{ username: 'sipho' }]]);

  await runOut();
  await world.backend.sql(
    `delete from auth.sessions s using auth.users u where u.id = s.user_id and u.email = $1`,
    [me.email],
  );
  expect(await SecurityService.validateSession()).toBe(false);
  expect(await getStoredSession()).toBeNull();
  expect(await getAccessToken()).toBe(world.backend.anonKey);
  await expect(SecurityService.requireAuth()).rejects.toThrow('Sign in required to perform this action.');
});

test('refreshes an expired token despite a wrong device clock', async () => {
  const { backendClient } = await import('./backendClient');
  const { getStoredSession, SESSION_KEY } = await import('./ownSession');
  const { sessionStore } = await import('./sessionStore');
  const me = { email: 'zanele@example.com', password: 'secret1' };
  const signedUp = await world.app.services.auth.signUp({ ...me, options: { data: { username: 'zanele' } } });
  expect(signedUp.error).toBeNull();
  const storedSession = (await getStoredSession())!;
  const claims = decodeJwt(storedSession.access_token);
  const access_token = await signToken(localSecrets(dataFolder()).jwtSecret, claims, -60);
  const runOut = async () => {
    const session = {
      ...(await getStoredSession()),
      access_token,
      expires_at: Math.floor(Date.now() / 1000) + 7200,
    };
    await sessionStore.setItem(SESSION_KEY, JSON.stringify(session));
  };

  await runOut();
  const readOwn = () => backendClient.rpc('my_profile').select('username');
  const responses = await Promise.all([readOwn(), readOwn()]);
  expect(responses.map(({ data }) => data)).toEqual([[{ username: 'zanele' }], [{ username: 'zanele' }]]);
  expect((await getStoredSession())!.access_token).not.toBe(access_token);

  // The session was ended on another device. The client must remove it, because its token no longer works.
  await runOut();
  await world.backend.sql('delete from auth.sessions where user_id = $1', [storedSession.user.id]);
  await readOwn();
  expect(await getStoredSession()).toBeNull();
});

test('warns once about a wrong device clock', async () => {
  const { backendClient } = await import('./backendClient');
  const { setToastHandler } = await import('../toast');
  await world.app.removeSession();
  const toasts: string[] = [];
  setToastHandler((message) => toasts.push(message));
  const clock = jest.spyOn(Date, 'now');
  const real = () => performance.timeOrigin + performance.now();
  const countWarnings = async (hoursOff: number) => {
    clock.mockImplementation(() => real() + hoursOff * 3_600_000);
    for (let times = 0; times < 6; times++) await backendClient.from('events').select('id').limit(1);
    return toasts.splice(0).length;
  };
  expect([
    await countWarnings(0),
    await countWarnings(0.2),
    await countWarnings(2),
    await countWarnings(24),
    await countWarnings(0),
    await countWarnings(-24),
  ]).toEqual([0, 0, 1, 0, 0, 1]);
  clock.mockRestore();
  setToastHandler(null);
});

test("requests the deletion of the user's own account only", async () => {
  jest.spyOn(console, 'error').mockImplementation(() => {});
  const { SecurityService } = await import('./security');
  const lebo = await world.backend.person('lebo');
  await world.app.signIn(thandi);
  expect(await SecurityService.requestAccountDeletion(lebo.id)).toBe(false);
  expect(await SecurityService.requestAccountDeletion(thandi.id)).toBe(true);
  const rows = await world.backend.sql(
    `select username, deletion_requested_at is not null as asked, deleted_at is null as shown from profiles
      where id = any ($1) order by username`,
    [[lebo.id, thandi.id]],
  );
  expect(rows).toEqual([
    { username: 'lebo', asked: false, shown: true },
    { username: 'thandi', asked: true, shown: false },
  ]);
});

test('passes rows on, combines reloads and unsubscribes', async () => {
  const { watchRowChanges } = await import('./useRowChanges');
  await world.app.signIn(thandi);
  const [event] = await world.backend.sql(
    `insert into events (author_id, title, event_date) values ($1, 'Jazz', '2027-03-07') returning id`,
    [thandi.id],
  );
  const filter = `id=eq.${event.id}`;
  const reload = jest.fn();
  const titles: string[] = [];
  const close = watchRowChanges(
    'event_test',
    [
      { table: 'events', filter, event: 'UPDATE', onRow: ({ new: row }) => titles.push((row as any).title) },
      { table: 'events', filter },
    ],
    { reload },
  );
  const rename = (title: string) =>
    world.backend.sql('update events set title = $1 where id = $2', [title, event.id]);
  await waitUntil(
    () => rename('Jazz'),
    () => titles.length > 0,
  );
  await new Promise((resolve) => setTimeout(resolve, 600));
  reload.mockClear();
  titles.length = 0;
  await rename('Jazz I');
  await rename('Jazz II');
  await waitUntil(
    () => titles,
    (rows) => rows.length === 2,
  );
  await new Promise((resolve) => setTimeout(resolve, 500));
  expect([titles.at(-1), reload.mock.calls.length]).toEqual(['Jazz II', 1]);
  close();
  await rename('Jazz III');
  await new Promise((resolve) => setTimeout(resolve, 400));
  expect(titles).toHaveLength(2);
});

test('reloads after changes while the channel was joining', async () => {
  const { watchRowChanges } = await import('./useRowChanges');
  await world.app.signIn(thandi);
  const { realtime } = world.app.services;
  const setAuth = realtime.setAuth.bind(realtime);
  const slow = jest.spyOn(realtime, 'setAuth').mockImplementationOnce(async () => {
    await new Promise((resolve) => setTimeout(resolve, 400));
    await setAuth();
  });
  const reload = jest.fn();
  const close = watchRowChanges('late_test', [{ table: 'messages', onRow: () => {} }], {
    reload,
    isStrict: true,
  });
  await waitUntil(
    () => reload.mock.calls.length,
    (count) => count === 1,
  );
  close();
  slow.mockRestore();
});

test('reloads when row changes start long after joining', async () => {
  const { watchRowChanges } = await import('./useRowChanges');
  await world.app.signIn(thandi);
  const { realtime } = world.app.services;
  const reload = jest.fn();
  const close = watchRowChanges('heard_late_test', [{ table: 'messages', onRow: () => {} }], {
    reload,
    isStrict: true,
  });
  await world.app.listening();
  await new Promise((resolve) => setTimeout(resolve, 400));
  reload.mockClear();
  const [channel] = world.app.services.getChannels().filter(({ topic }) => topic.includes('heard_late_test'));
  const payload = { extension: 'postgres_changes', status: 'ok', message: 'Subscribed to PostgreSQL' };
  const socketConnection = (realtime as any).socketAdapter.getSocket().conn;
  socketConnection.onmessage({ data: JSON.stringify([null, null, channel.topic, 'system', payload]) });
  await waitUntil(
    () => reload.mock.calls.length,
    (count) => count === 1,
  );
  close();
});

test('replaces a dead realtime socket and reloads', async () => {
  const { deviceResumed } = await import('./connectionSignals');
  const { watchRowChanges } = await import('./useRowChanges');
  await world.app.signIn(thandi);
  const { realtime } = world.app.services;
  const reload = jest.fn();
  const close = watchRowChanges('deaf_test', [{ table: 'messages', onRow: () => {} }], {
    reload,
    resubscribe: true,
  });
  await world.app.listening();
  const socketConnection = () => (realtime as any).socketAdapter.getSocket().conn;
  const first = socketConnection();

  deviceResumed.emit();
  expect(realtime.pendingHeartbeatRef).toBeTruthy();
  await waitUntil(
    () => realtime.pendingHeartbeatRef,
    (unanswered) => !unanswered,
  );
  expect(socketConnection()).toBe(first);

  first.onmessage = () => {};
  deviceResumed.emit();
  await waitUntil(
    () => reload.mock.calls.length,
    (count) => count === 1,
  );
  expect(socketConnection()).not.toBe(first);
  close();
});

test('accepts a duplicate id after a lost response, but no other refusal', async () => {
  jest.spyOn(console, 'error').mockImplementation(() => {});
  const { backendClient } = await import('./backendClient');
  const { callWrite } = await import('./requests');
  const { newId } = await import('../text/ids');
  const [host, fan] = [await world.backend.person('host'), await world.backend.person('fan')];
  await world.app.signIn(fan);
  const follow = (id: string) => async (attempt: number) => {
    const response = await backendClient
      .from('follows')
      .insert({ id, follower_id: fan.id, following_id: host.id });
    if (attempt === 0) throw new TypeError('fetch failed');
    return response;
  };
  const [id, otherId] = [newId(), newId()];
  expect(await callWrite('test', follow(id), { newId: id })).toBe(true);
  expect(await callWrite('test', follow(otherId), { newId: otherId })).toBe(false);
  expect(await world.backend.sql('select id from follows where follower_id = $1', [fan.id])).toEqual([
    { id },
  ]);
});

test.each([
  ['40P01', 1, true, 2],
  ['40001', 1, true, 2],
  ['40P01', 9, false, 2],
  ['55P03', 1, false, 1],
])('retries a rolled-back request once: %s, %i times', async (code, times, isStored, attempts) => {
  // A sequence keeps its value after a rollback, so it counts the attempts.
  await world.backend.sql(`
    drop sequence if exists tries;
    create sequence tries;
    grant usage on sequence tries to authenticated;
    create or replace function get_in_the_way() returns int language plpgsql as $$
    begin
      if nextval('tries') <= ${times} then raise exception 'in the way' using errcode = '${code}'; end if;
      return 1;
    end $$`);
  const { backendClient } = await import('./backendClient');
  const response = await backendClient.rpc('get_in_the_way' as 'new_folder');
  expect(response.error === null).toBe(isStored);
  expect(await world.backend.sql('select last_value::int as asked from tries')).toEqual([
    { asked: attempts },
  ]);
});

test.each([
  ['1.9.3', true],
  ['1.10', false],
  ['1.10.0-rc.1', false],
  ['1.10.1', false],
  ['1.9.9-beta', true],
  ['99999999999999.1', false],
  ['latest', false],
  [null, false],
])('release %s is retired if it is older than 1.10.0: %s', async (version, isRetired) => {
  const ios = 'https://store.example/app';
  await world.backend.sql(`update app.settings set min_app_version = '1.10.0', store_urls = $1`, [{ ios }]);
  const { backendClient } = await import('./backendClient');
  const release = { p_platform: 'ios', p_version: version as string };
  expect(await backendClient.rpc('required_update', release)).toMatchObject({
    data: isRetired ? ios : null,
    error: null,
  });
});
