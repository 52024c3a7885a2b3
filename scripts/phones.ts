import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { createContext, Script } from 'node:vm';
import { ROOT } from '../server/cluster';
import { startBackend } from '../server/testing';
import { phoneBundlePath } from './app-build';

const PHONE_MOCKS = new Script(readFileSync(join(ROOT, 'scripts/phones/standIns.js'), 'utf8'));
const MEMBER = { email: 'thandi@zuzez.example', password: 'city-lights-24' };
/** Long enough for a busy machine. */
const TIMEOUT_MS = 60_000;

interface Phone {
  start(): void;
  /** Returns all visible texts and accessibility labels. */
  texts(): string[];
  /** Presses a control; returns whether it exists. */
  press(name: string): boolean;
}

interface PhoneRequest {
  method: string;
  headers: [string, string][];
  body: Uint8Array | null;
}

/** Errors that would crash the app. */
const appErrors: unknown[] = [];

type Backend = Awaited<ReturnType<typeof startBackend>>;

/**
 * Returns a `fetch` that sends all requests to the demo world's backend, whichever backend the bundle was
 * built for.
 */
const createPhoneFetch =
  ({ url, anonKey }: Backend, token: string) =>
  async (address: string, request: PhoneRequest) => {
    const { pathname, search } = new URL(address);
    const headers = new Headers(request.headers);
    headers.set('apikey', anonKey);
    if (!headers.get('authorization')?.includes(token)) headers.set('authorization', `Bearer ${anonKey}`);
    const response = await fetch(url + pathname + search, { ...request, headers } as RequestInit);
    const bytes = Buffer.from(await response.arrayBuffer());
    const { status, statusText } = response;
    return {
      status,
      statusText,
      url: address,
      _rawHeaders: [...response.headers],
      bytes,
      said: String(bytes),
    };
  };

/** Runs a phone's bundle in a JavaScript engine with mocks for all native modules. */
async function checkPhoneBundle(platform: string, backend: Backend) {
  const session = await fetch(`${backend.url}/auth/v1/token?grant_type=password`, {
    method: 'POST',
    headers: { apikey: backend.anonKey, 'content-type': 'application/json' },
    body: JSON.stringify(MEMBER),
  }).then((response) => response.text());
  const host = {
    session,
    kept: { zuzez_installed: '1' },
    ask: createPhoneFetch(backend, JSON.parse(session).access_token),
    later: setTimeout,
    say: (error: unknown) => appErrors.push(error),
  };
  const originalGlobals = { setTimeout, clearTimeout, setInterval, clearInterval, TextEncoder, atob, btoa };
  const engine = createContext({ host, ...originalGlobals, cancelAnimationFrame: clearTimeout });
  PHONE_MOCKS.runInContext(engine);
  const filename = phoneBundlePath(platform);
  new Script(readFileSync(filename, 'utf8'), { filename }).runInContext(engine);
  if (appErrors.length) throw appErrors[0];
  const phone = host as unknown as Phone;
  phone.start();

  const until = async (what: string, condition: () => boolean) => {
    const end = Date.now() + TIMEOUT_MS;
    while (!condition()) {
      const texts = phone.texts();
      if (appErrors.length) throw appErrors[0];
      const broken = texts.findIndex((text) => text.endsWith(' hit a snag'));
      if (Date.now() > end || broken >= 0)
        throw new Error(`No ${what}, but: ${texts.slice(Math.max(0, broken)).join(' | ').slice(0, 3000)}`);
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
  };
  await until('event in the feed', () => phone.texts().some((text) => text.startsWith('Share event: ')));
  for (const name of ['Rera Vode', 'My Tickets']) await until(name, () => phone.press(name));
  await until('ticket', () => phone.texts().includes('Share Ticket'));
}

/** Checks that both phone bundles of `npm run build` start, show the feed and open a ticket. */
async function main() {
  const backend = await startBackend('world');
  try {
    for (const platform of ['ios', 'android']) {
      const started = Date.now();
      await checkPhoneBundle(platform, backend);
      console.log(`✓ dist/${platform} opens (${Math.round((Date.now() - started) / 1000)} s)`);
    }
  } finally {
    await backend.stop();
  }
}

process.on('uncaughtException', (error) => appErrors.push(error));
// Unhandled rejections don't crash the app on a phone.
process.on('unhandledRejection', () => {});
main().then(
  () => process.exit(0),
  (error) => {
    console.error(error);
    process.exit(1);
  },
);
