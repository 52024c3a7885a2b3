import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { createContext, Script } from 'node:vm';
import { ROOT } from '../server/cluster';
import { startBackend } from '../server/testing';
import { phoneScript } from './app-build';

const STAND_INS = new Script(readFileSync(join(ROOT, 'scripts/phones/standIns.js'), 'utf8'));
const MEMBER = { email: 'thandi@zuzez.example', password: 'city-lights-24' };
/** A busy machine takes its time. */
const PATIENCE_MS = 60_000;

interface Phone {
  start(): void;
  /** What can be read and heard. */
  texts(): string[];
  /** Answers whether there was such a thing. */
  press(name: string): boolean;
}

interface Asked {
  method: string;
  headers: [string, string][];
  body: Uint8Array | null;
}

/** What ends an app. */
const faults: unknown[] = [];

type Backend = Awaited<ReturnType<typeof startBackend>>;

/** Whichever backend the bundle was built for, here it speaks to the demo world's. */
const lineTo =
  ({ url, anonKey }: Backend, token: string) =>
  async (address: string, asked: Asked) => {
    const { pathname, search } = new URL(address);
    const headers = new Headers(asked.headers);
    headers.set('apikey', anonKey);
    if (!headers.get('authorization')?.includes(token)) headers.set('authorization', `Bearer ${anonKey}`);
    const answer = await fetch(url + pathname + search, { ...asked, headers } as RequestInit);
    const bytes = Buffer.from(await answer.arrayBuffer());
    const { status, statusText } = answer;
    return { status, statusText, url: address, _rawHeaders: [...answer.headers], bytes, said: String(bytes) };
  };

/** The script of a phone's bundle, as it was built, in an engine with stand-ins for all that is the phone's own. */
async function tryPhone(platform: string, backend: Backend) {
  const session = await fetch(`${backend.url}/auth/v1/token?grant_type=password`, {
    method: 'POST',
    headers: { apikey: backend.anonKey, 'content-type': 'application/json' },
    body: JSON.stringify(MEMBER),
  }).then((answer) => answer.text());
  const host = {
    session,
    kept: { zuzez_installed: '1' },
    ask: lineTo(backend, JSON.parse(session).access_token),
    later: setTimeout,
    say: (fault: unknown) => faults.push(fault),
  };
  const lent = { setTimeout, clearTimeout, setInterval, clearInterval, TextEncoder, atob, btoa };
  const engine = createContext({ host, ...lent, cancelAnimationFrame: clearTimeout });
  STAND_INS.runInContext(engine);
  const filename = phoneScript(platform);
  new Script(readFileSync(filename, 'utf8'), { filename }).runInContext(engine);
  if (faults.length) throw faults[0];
  const phone = host as unknown as Phone;
  phone.start();

  const until = async (what: string, isSo: () => boolean) => {
    const end = Date.now() + PATIENCE_MS;
    while (!isSo()) {
      const texts = phone.texts();
      if (faults.length) throw faults[0];
      const broken = texts.findIndex((text) => text.endsWith(' hit a snag'));
      if (Date.now() > end || broken >= 0)
        throw new Error(`No ${what}, but: ${texts.slice(Math.max(0, broken)).join(' | ').slice(0, 3000)}`);
      await new Promise((go) => setTimeout(go, 50));
    }
  };
  await until('event in the feed', () => phone.texts().some((text) => text.startsWith('Share event: ')));
  for (const name of ['Rera Vode', 'My Tickets']) await until(name, () => phone.press(name));
  await until('ticket', () => phone.texts().includes('Share Ticket'));
}

/** Whether both phone bundles, as `npm run build` has left them, start, show the feed and open a ticket. */
async function main() {
  const backend = await startBackend('world');
  try {
    for (const platform of ['ios', 'android']) {
      const started = Date.now();
      await tryPhone(platform, backend);
      console.log(`✓ dist/${platform} opens (${Math.round((Date.now() - started) / 1000)} s)`);
    }
  } finally {
    await backend.stop();
  }
}

process.on('uncaughtException', (fault) => faults.push(fault));
// What nobody waited for ends none.
process.on('unhandledRejection', () => {});
main().then(
  () => process.exit(0),
  (fault) => {
    console.error(fault);
    process.exit(1);
  },
);
