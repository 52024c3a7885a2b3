import { startBackend, type TestBackend } from '../../server/testing';
import { useAppBackend } from './testing';

let backend: TestBackend;
let app: Awaited<ReturnType<typeof useAppBackend>>;
let thandi: Awaited<ReturnType<TestBackend['person']>>;

const until = async <T>(read: () => Promise<T> | T, isDone: (value: T) => boolean) => {
  for (let tries = 0; tries < 100; tries++) {
    const value = await read();
    if (isDone(value)) return value;
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
  throw new Error(`still ${JSON.stringify(await read())}`);
};

beforeAll(async () => {
  backend = await startBackend();
  app = await useAppBackend(backend);
  thandi = await backend.person('thandi');
}, 60_000);

afterAll(async () => {
  await app?.close();
  await backend.stop();
});

test('errors are reported once a minute, at most forty times, without secrets', async () => {
  const { logError } = await import('./errorReport');
  const context = { code: 'x', platform: 'p', email: 'a@b.co', count: 2, nested: {}, note: 'to a@b.co' };
  logError('Feed.load', new Error('no route to thandi@mail.co.za'), context);
  logError('Feed.load', new Error('no route to thandi@mail.co.za'));
  for (let index = 0; index < 45; index++) logError('Other', `failure ${index}`);
  const rows = await until(
    () => backend.sql('select * from client_errors order by created_at'),
    (found) => found.length >= 40,
  );
  expect(rows).toHaveLength(40);
  expect(rows.find(({ label }) => label === 'Feed.load')).toMatchObject({
    message: 'no route to [EMAIL]',
    context: { code: 'x', count: 2, note: 'to [EMAIL]' },
    platform: 'web',
    user_id: null,
  });
});

test('usage and security events carry the user and nothing personal', async () => {
  await app.signIn(thandi);
  const { track } = await import('./usage');
  const { SecurityService } = await import('./security');
  track('');
  track('e'.repeat(60), { eventId: 'e1', username: 'x', lat: 1, count: 3, ok: true, tags: [1], note: null });
  const [used] = await until(
    () => backend.sql('select * from analytics_events'),
    (found) => found.length > 0,
  );
  expect(used).toMatchObject({
    event: 'e'.repeat(40),
    props: { eventId: 'e1', count: 3, ok: true },
    user_id: thandi.id,
  });
  await SecurityService.logSecurityEvent(thandi.id, 'AUTH_SIGNOUT', { reason: 'tapped', email: 'a@b.co' });
  expect(await backend.sql('select user_id, event_type, details from security_logs')).toEqual([
    {
      user_id: thandi.id,
      event_type: 'AUTH_SIGNOUT',
      details: { event_type: 'AUTH_SIGNOUT', reason: 'tapped' },
    },
  ]);
});

test('only a refusal ends a session: no connection is no answer', async () => {
  const { SecurityService } = await import('./security');
  await app.signIn(thandi);
  expect(await SecurityService.validateSession()).toBe(true);
  const session = jest.spyOn(app.services.auth, 'getSession');
  session.mockResolvedValueOnce({
    data: { session: null },
    error: { name: 'AuthRetryableFetchError', status: 0 },
  } as never);
  expect(await SecurityService.validateSession()).toBe(null);
  session.mockResolvedValueOnce({
    data: { session: null },
    error: { name: 'AuthApiError', status: 400 },
  } as never);
  expect(await SecurityService.validateSession()).toBe(false);
  session.mockRestore();
  await app.becomeGuest();
  expect(await SecurityService.validateSession()).toBe(false);
  await expect(SecurityService.requireAuth()).rejects.toThrow('Sign in required to perform this action.');
});

test('a request to delete an account holds for the own account alone', async () => {
  jest.spyOn(console, 'error').mockImplementation(() => {});
  const { SecurityService } = await import('./security');
  const lebo = await backend.person('lebo');
  await app.signIn(thandi);
  expect(await SecurityService.requestAccountDeletion(lebo.id)).toBe(false);
  expect(await SecurityService.requestAccountDeletion(thandi.id)).toBe(true);
  const rows = await backend.sql(
    'select username, deletion_requested_at is not null as asked, is_discoverable from profiles order by username',
  );
  expect(rows).toEqual([
    { username: 'lebo', asked: false, is_discoverable: true },
    { username: 'thandi', asked: true, is_discoverable: false },
  ]);
});

test('a row feed hands over rows, joins reloads and ends with its owner', async () => {
  const { openRowFeed } = await import('./useRowFeed');
  await app.signIn(thandi);
  const [event] = await backend.sql(
    `insert into events (author_id, title, event_date) values ($1, 'Jazz', '2027-03-07') returning id`,
    [thandi.id],
  );
  const filter = `id=eq.${event.id}`;
  const reload = jest.fn();
  const titles: string[] = [];
  const close = openRowFeed(
    'event_test',
    [
      { table: 'events', filter, event: 'UPDATE', onRow: ({ new: row }) => titles.push((row as any).title) },
      { table: 'events', filter },
    ],
    { reload },
  );
  const rename = (title: string) =>
    backend.sql('update events set title = $1 where id = $2', [title, event.id]);
  await until(
    () => rename('Jazz'),
    () => titles.length > 0,
  );
  await new Promise((resolve) => setTimeout(resolve, 600));
  reload.mockClear();
  titles.length = 0;
  await rename('Jazz I');
  await rename('Jazz II');
  await until(
    () => titles,
    (found) => found.length === 2,
  );
  await new Promise((resolve) => setTimeout(resolve, 500));
  expect([titles.at(-1), reload.mock.calls.length]).toEqual(['Jazz II', 1]);
  close();
  await rename('Jazz III');
  await new Promise((resolve) => setTimeout(resolve, 400));
  expect(titles).toHaveLength(2);
});

test('uploads keep the type that was checked and refuse what is no picture or video', async () => {
  const { uploadToStorage } = await import('../device/uploadToStorage');
  await app.signIn(thandi);
  const png = '\x89PNG\r\n\x1a\n';
  const data = (type: string, text: string) => `data:${type};base64,${btoa(png + text)}`;
  const path = `${thandi.id}/avatar_1.png`;
  const url = await uploadToStorage(data('image/png', 'first'), 'avatars', path);
  expect(await uploadToStorage(data('image/png', 'second'), 'avatars', path)).toBe(url);
  const stored = await fetch(url);
  expect([stored.headers.get('content-type'), (await stored.text()).slice(8)]).toEqual([
    'image/png',
    'second',
  ]);

  const failure = (uri: string, target = path, options = {}) =>
    uploadToStorage(uri, 'avatars', target, options).then(
      () => 'stored',
      ({ message }) => message,
    );
  expect(await failure('')).toBe('No file selected. Please pick an image first.');
  expect(await failure(data('text/html', '<script>'))).toMatch('File type "text/html" is not supported.');
  expect(await failure(data('image/png', 'x'), path, { mimeType: 'image/svg+xml' })).toMatch(
    '"image/svg+xml"',
  );
  expect(await failure('data:image/png;base64,%%%')).toBe(
    'Could not read the file: Could not decode base64 image.',
  );
  expect(await failure('data:image/png;base64,')).toMatch('The selected file is empty');
  expect(await failure(`${backend.url}/nothing.png`)).toMatch('Could not read file (status 404)');
  expect(await failure(data('image/png', 'x'), `${'0'.repeat(8)}/a.png`)).toMatch(
    'blocked by storage policy',
  );
});
