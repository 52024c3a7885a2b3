import { startBackend, type TestBackend } from '../../server/testing';
import { useAppBackend as pointAppAt } from '../core/testing';

/**
 * The app's own client over a backend of its own for this test file: ready in every test, gone after
 * the last. Managers are imported inside the tests, with `await import(…)`.
 */
export function testBackend(kind?: Parameters<typeof startBackend>[0]) {
  // Other work on the machine may slow the server down.
  jest.setTimeout(30_000);
  let backend: TestBackend | undefined;
  let app: Awaited<ReturnType<typeof pointAppAt>> | undefined;
  beforeAll(async () => {
    backend = await startBackend(kind);
    app = await pointAppAt(backend);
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

/** Waits until what is read passes the test: for live updates and writes that nobody waits for. */
export async function until<T>(read: () => Promise<T> | T, isDone: (value: T) => unknown = Boolean) {
  for (let tries = 0; tries < 400; tries++) {
    const value = await read();
    if (isDone(value)) return value;
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
  throw new Error(`still ${JSON.stringify(await read())}`);
}
