import { startBackend, type TestBackend } from '../../../server/testing';

interface Backend {
  url: string;
  anonKey: string;
}

/**
 * Points the app's own client at a test's backend. Import what you test after it, with `await import(…)`:
 * settings are read when the first module asks for them.
 */
export async function connectApp({ url, anonKey }: Backend) {
  process.env.EXPO_PUBLIC_BACKEND_URL = url;
  process.env.EXPO_PUBLIC_BACKEND_KEY = anonKey;
  const { backendClient, backendServices } = await import('./backendClient');
  const { sessionStore } = await import('./sessionStore');
  const { SESSION_KEY } = await import('./ownSession');
  const services = await backendServices();
  return {
    backendClient,
    services,
    /** Lays the person's session down as an earlier run of the app would have left it. */
    async signIn({ id, token }: { id: string; token: string }) {
      const session = {
        access_token: token,
        refresh_token: 'none',
        token_type: 'bearer',
        expires_in: 3600,
        expires_at: Math.floor(Date.now() / 1000) + 3600,
        user: { id },
      };
      await sessionStore.setItem(SESSION_KEY, JSON.stringify(session));
      await services.realtime.setAuth();
    },
    /** Forgets the sign-in here; the person's token stays good. */
    async becomeGuest() {
      await sessionStore.removeItem(SESSION_KEY);
      await services.realtime.setAuth();
    },
    /** Waits for a live feed that was just opened: what changes sooner it doesn't tell. */
    async listening() {
      await waitUntil(() => {
        const channels = services.getChannels();
        return channels.length > 0 && channels.every(({ state }) => state === 'joined');
      });
      await new Promise((resolve) => setTimeout(resolve, 200));
    },
    /** Ends timers and sockets, so that the test run can end. */
    async close() {
      await services.removeAllChannels();
    },
  };
}

/**
 * The app's own client over a backend of its own for this test file: ready in every test, gone after
 * the last. Managers are imported inside the tests, with `await import(…)`.
 */
export function testBackend(kind?: Parameters<typeof startBackend>[0]) {
  // Other work on the machine may slow the server down.
  jest.setTimeout(30_000);
  let backend: TestBackend | undefined;
  let app: Awaited<ReturnType<typeof connectApp>> | undefined;
  beforeAll(async () => {
    backend = await startBackend(kind);
    app = await connectApp(backend);
  }, 60_000);
  afterAll(async () => {
    await app?.close();
    await backend?.stop();
  });
  return {
    get backend() {
      return backend!;
    },
    get app() {
      return app!;
    },
  };
}

/** Two people, and a match today that the first of them posted. */
export async function addMatchWithTwoUsers(backend: TestBackend) {
  const [me, fan] = [await backend.person('thandi'), await backend.person('sipho')];
  const [{ id: event }] = await backend.sql(
    `insert into events (author_id, title, event_date, category) values ($1, 'Derby', app.today(), 'soccer') returning id`,
    [me.id],
  );
  return { me, other: fan, event: event as string };
}

/** Waits until what is read passes the test: for live updates and writes that nobody waits for. */
export async function waitUntil<T>(read: () => Promise<T> | T, isDone: (value: T) => unknown = Boolean) {
  for (let tries = 0; tries < 400; tries++) {
    const value = await read();
    if (isDone(value)) return value;
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
  throw new Error(`still ${JSON.stringify(await read())}`);
}

/** For what is meant to fail, and says so. */
export const muteConsoleErrors = () => jest.spyOn(console, 'error').mockImplementation(() => {});

/** What somebody was told in notices of one type, the oldest first. */
export const notificationsOf = (backend: TestBackend, { id }: { id: string }, type: string) =>
  backend.sql('select * from notifications where recipient_id = $1 and type = $2 order by created_at', [
    id,
    type,
  ]);

/** The next writes to this address arrive, but the connection ends before their answers, so long after them. */
export function dropResponses(address: string, times = 1, afterMs = 0) {
  const realFetch = globalThis.fetch;
  globalThis.fetch = async (...request) => {
    const response = await realFetch(...request);
    const [to, { method = 'GET' } = {}] = request;
    if (method === 'GET' || !String(to instanceof Request ? to.url : to).includes(address)) return response;
    if (--times === 0) globalThis.fetch = realFetch;
    await new Promise((resolve) => setTimeout(resolve, afterMs));
    throw new TypeError('Network request failed');
  };
}
