import { startBackend, type TestBackend } from '../../../server/testing';

interface Backend {
  url: string;
  anonKey: string;
}

/**
 * Connects the app's own client to a test backend. Import tested modules afterwards with `await import(…)`,
 * because settings are read on first import.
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
    /** Stores a session as if the user had signed in during an earlier run. */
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
    /** Removes the session from this client. The user's token stays valid. */
    async removeSession() {
      await sessionStore.removeItem(SESSION_KEY);
      await services.realtime.setAuth();
    },
    /** Waits until new channels have joined. Earlier changes aren't received. */
    async listening() {
      await waitUntil(() => {
        const channels = services.getChannels();
        return channels.length > 0 && channels.every(({ state }) => state === 'joined');
      });
      await new Promise((resolve) => setTimeout(resolve, 200));
    },
    /** Closes all channels. Their timers and sockets would keep Jest running. */
    async close() {
      await services.removeAllChannels();
    },
  };
}

/**
 * Starts a backend for this test file and connects the app's client to it. Import tested modules inside the
 * tests with `await import(…)`.
 */
export function testBackend(kind?: Parameters<typeof startBackend>[0]) {
  // The server is slow while other processes run.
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

/** Adds two users and a match today that the first one hosts. */
export async function addMatchWithTwoUsers(backend: TestBackend) {
  const [me, fan] = [await backend.person('thandi'), await backend.person('sipho')];
  const [{ id: event }] = await backend.sql(
    `insert into events (author_id, title, event_date, category) values ($1, 'Derby', app.today(), 'soccer') returning id`,
    [me.id],
  );
  return { me, other: fan, event: event as string };
}

/** Waits until a value passes the check, for realtime updates and background writes. */
export async function waitUntil<T>(read: () => Promise<T> | T, isDone: (value: T) => unknown = Boolean) {
  for (let tries = 0; tries < 400; tries++) {
    const value = await read();
    if (isDone(value)) return value;
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
  throw new Error(`still ${JSON.stringify(await read())}`);
}

/** Mutes `console.error` in tests of expected errors. Returns the spy. */
export const muteConsoleErrors = () => jest.spyOn(console, 'error').mockImplementation(() => {});

/** Returns a user's notifications of one type, oldest first. */
export const notificationsOf = (backend: TestBackend, { id }: { id: string }, type: string) =>
  backend.sql('select * from notifications where recipient_id = $1 and type = $2 order by created_at', [
    id,
    type,
  ]);

/**
 * Simulates lost responses: the next writes to this address succeed, but the caller gets a network error
 * after `afterMs`.
 */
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
