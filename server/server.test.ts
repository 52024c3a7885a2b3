/*
 * Tests a running server from the outside, mostly over HTTP: headers for other origins, malformed
 * and oversized input, access to mails, scheduled functions, shutdown and the checks after a
 * deployment. One backend with a database is started for the whole file and shared, so what a test
 * stores is visible to the tests after it. Tests that need a process or web host of their own
 * start it on a free port and end it themselves.
 */
import { once } from 'node:events';
import { createServer, get } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import { tmpdir } from 'node:os';
import { createLiveChecks } from '../scripts/liveChecks';
import { findFreePort } from './cluster';
import { startServer } from './process';
import { startBackend, type TestBackend } from './testing';

const JOBS_SECRET = 'shown by the scheduler';

let backend: TestBackend;
beforeAll(async () => {
  // Starting the backend can outlast the usual time limit of a hook, so it gets a minute.
  backend = await startBackend('schema', { JOBS_SECRET });
}, 60_000);
afterAll(() => backend.stop());

test('allows all headers of the client from another port', async () => {
  const response = await fetch(`${backend.url}/rest/v1/events`, {
    method: 'OPTIONS',
    headers: {
      origin: 'http://localhost:8081',
      'access-control-request-method': 'PATCH',
      'access-control-request-headers': 'x-retry-count,prefer',
    },
  });
  expect(response.status).toBe(204);
  expect(response.headers.get('access-control-allow-headers')).toContain('x-retry-count');
  expect(response.headers.get('access-control-allow-methods')).toContain('PATCH');
});

test('refuses malformed requests on every path', async () => {
  // The doubled backslash puts the JSON escape into the body, not the character itself. The body
  // is therefore valid JSON, and the NUL appears after parsing; Postgres can't store it in text.
  const nul = '\\u0000';
  const deep = '['.repeat(100_000) + ']'.repeat(100_000);
  // The cases cover wrong types, broken JSON and bad escapes. In the image address, %25zz decodes
  // to %zz, which fails if it is decoded again.
  const attempts: [method: string, path: string, body?: string][] = [
    ['POST', '/auth/v1/token?grant_type=password', `{"email":"a@b.co","password":"secret${nul}"}`],
    ['POST', '/auth/v1/recover', `{"email":"a${nul}@b.co"}`],
    ['POST', '/auth/v1/verify', `{"token_hash":"x","type":"${nul}"}`],
    ['POST', '/auth/v1/signup', `{"email":"deep@b.co","password":"secret","data":${deep}}`],
    ['POST', '/auth/v1/signup', `{"email":"a@${'.'.repeat(300_000)}@","password":"secret"}`],
    ['POST', '/storage/v1/object/list/avatars', 'null'],
    ['POST', '/storage/v1/object/list/avatars', '{"limit":-4}'],
    ['DELETE', '/storage/v1/object/avatars', '{'],
    ['GET', '/storage/v1/object/public/avatars/%00'],
    ['GET', '/images?url=/storage/v1/object/public/avatars/%25zz'],
    ['POST', '/realtime/v1/api/broadcast', 'null'],
    ['POST', '/realtime/v1/api/broadcast', '{"messages":[null]}'],
    ['POST', '/realtime/v1/api/broadcast/a%00/events/b?private=true', '{}'],
  ];
  const headers = { apikey: backend.anonKey, 'content-type': 'application/json' };
  for (const [method, path, body] of attempts) {
    const response = await fetch(backend.url + path, { method, headers, body });
    // The path is part of both sides so that a failure shows which request caused it. A 500 fails
    // as much as a success does.
    expect([path, response.status >= 400 && response.status < 500]).toEqual([path, true]);
  }

  // fetch can't ask for a WebSocket upgrade, so the request is written to a plain socket. The
  // reset after a millisecond drops the connection while the server may still be answering.
  const upgrade = (path: string) =>
    new Promise<void>((resolve) => {
      const socket = connect(Number(new URL(backend.url).port), '127.0.0.1', () => {
        socket.write(`GET ${path} HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n`);
        setTimeout(() => socket.resetAndDestroy(), 1);
      });
      // Without a listener, an error event on the socket would end the test run. The close event
      // follows in either case and resolves the promise.
      socket.on('error', () => {});
      socket.on('close', () => resolve());
    });
  await upgrade('//');
  // Whether the reset meets the server in the middle of its answer depends on timing, so it is
  // repeated. The health request then shows that the process is still running.
  for (let i = 0; i < 20; i++) await upgrade('/realtime/v1/websocket?apikey=none');
  expect((await fetch(`${backend.url}/health`)).status).toBe(200);
});

test('refuses too large requests on every path, even during the upload', async () => {
  // Spaces alone are not valid JSON, so a 413 instead of a 400 shows that the size is judged
  // before the content.
  const body = Buffer.alloc(12_000_000, ' ');
  const paths = [
    '/auth/v1/signup',
    '/rest/v1/events',
    '/functions/v1/send-push',
    '/realtime/v1/api/broadcast',
  ];
  for (const path of paths) {
    const response = await fetch(backend.url + path, {
      method: 'POST',
      headers: { apikey: backend.anonKey },
      body,
    });
    expect([path, response.status]).toEqual([path, 413]);
  }
});

// Only Linux lets the test connect from other loopback addresses, which stand for other devices.
(process.platform === 'linux' ? test : test.skip)('mails are for this computer only', async () => {
  // The get function of node:http is used because it lets the test choose the local address and
  // the host header. The body is discarded with resume, as an unread response would keep its
  // connection busy.
  const requestMails = (localAddress: string, more = {}) =>
    new Promise((resolve, reject) => {
      const headers = { origin: 'https://elsewhere.example', ...more };
      get(`${backend.url}/mails`, { localAddress, headers }, (response) => {
        response.resume();
        resolve([response.statusCode, response.headers['access-control-allow-origin']]);
      }).once('error', reject);
    });
  // The undefined value means that no origin is allowed, so a browser won't let a page from
  // elsewhere read the answer even though the status is 200.
  expect(await requestMails('127.0.0.1')).toEqual([200, undefined]);
  expect(await requestMails('127.0.0.2')).toEqual([403, undefined]);
  // DNS rebinding: a page whose host name resolves to this computer could read password links.
  expect(await requestMails('127.0.0.1', { host: 'elsewhere.example:80' })).toEqual([403, undefined]);
});

test("accepts scheduled calls only with the scheduler's secret", async () => {
  // The client's type doesn't expose its key, hence the cast.
  const key = ((await backend.service()) as unknown as { supabaseKey: string }).supabaseKey;
  const call = async (name: string, headers: Record<string, string>) => {
    const response = await fetch(`${backend.url}/functions/v1/${name}`, { method: 'POST', headers });
    return [response.status, await response.json()];
  };
  // A missing secret turns into the text "undefined" when it is put into a string, so this value
  // must not be accepted. The service key doesn't replace the secret either.
  const refused = { authorization: `Bearer ${key}`, 'x-jobs-secret': 'undefined' };
  expect((await call('send-push', refused))[0]).toBe(403);
  expect((await call('delete-account', refused))[0]).toBe(401);
  expect((await call('clear-stories', refused))[0]).toBe(403);
  const job = { 'x-jobs-secret': JOBS_SECRET };
  expect(await call('send-push', job)).toEqual([200, { sent: 0 }]);

  // More accounts than the job deletes in one batch.
  const leavers = await backend.sql(
    `insert into auth.users (id, email, raw_user_meta_data)
     select gen_random_uuid(), n || '@example.com', jsonb_build_object('username', 'leaver_' || n) from generate_series(1, 101) n
     returning id`,
  );
  const ids = leavers.map(({ id }) => id);
  // The test inserts no profiles itself: the update relies on each new user having one, and the
  // count of 101 below would fail otherwise. Eight days is long enough ago for the job to delete
  // the accounts.
  await backend.sql(
    `update profiles set deletion_requested_at = now() - interval '8 days' where id = any ($1)`,
    [ids],
  );
  expect(await call('delete-account', job)).toEqual([200, { deleted: true, accounts: 101 }]);
  // A select without columns still returns one entry per row, so the empty list proves that the
  // users are gone.
  expect(await backend.sql('select from auth.users where id = any ($1)', [ids])).toEqual([]);
});

test('returns separate responses when functions are first called in parallel', async () => {
  // One function appears twice so that two first calls to it overlap. The single 403 in second
  // place shows that the responses aren't mixed up.
  const names = ['delete-account', 'send-push', 'spotify-token', 'delete-account'];
  const responses = await Promise.all(
    names.map((name) =>
      fetch(`${backend.url}/functions/v1/${name}`, { method: 'POST', headers: { apikey: backend.anonKey } }),
    ),
  );
  expect(responses.map(({ status }) => status)).toEqual([401, 403, 401, 401]);
});

test('stops once when Ctrl-C and the parent process both request it', async () => {
  const server = await startServer({
    PORT: String(await findFreePort()),
    DATABASE_URL: backend.databaseUrl,
    JWT_SECRET: 'x'.repeat(32),
    FILES_FOLDER: tmpdir(),
  });
  // The listener is added before the signals are sent, so the exit can't be missed. Code 0 with a
  // null signal means that the process ended by itself and wasn't killed by the second signal.
  const ended = once(server, 'exit');
  server.kill('SIGINT');
  server.kill('SIGTERM');
  expect(await ended).toEqual([0, null]);
});

test('detects a wrong key and missing app link files after a deployment', async () => {
  // This host answers every path with the same page and status 200, so a request for an app link
  // file gets HTML instead of the expected content.
  const host = createServer((_, response) => response.end('<title>Dav Orozo</title>')).listen(0);
  const web = `http://localhost:${(host.address() as AddressInfo).port}/`;
  const failedWith = async (key: string) => {
    const checks = createLiveChecks({
      EXPO_PUBLIC_BACKEND_URL: backend.url,
      EXPO_PUBLIC_BACKEND_KEY: key,
      EXPO_PUBLIC_APP_WEB_URL: web,
      APPLE_TEAM_ID: 'ABCDE12345',
    });
    const results = await Promise.all(checks.map(([, passes]) => passes()));
    // Promise.all keeps the order of the checks, so the index connects each result with its name.
    return checks.filter((_, index) => !results[index]).map(([name]) => name);
  };
  expect(await failedWith(backend.anonKey)).toEqual(['iPhones open links in the app']);
  // The wrong key adds the failure of the check that reads events, while the missing link file is
  // still reported, so one failed check doesn't hide another.
  expect(await failedWith('wrong')).toEqual(['guests can read events', 'iPhones open links in the app']);
  host.close();
});
