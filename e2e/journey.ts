import type { Browser, BrowserContext, BrowserContextOptions, Page } from 'playwright-core';
import { startBackend, type TestBackend } from '../server/testing';

export const PHONE: BrowserContextOptions = {
  // Events happen in South Africa, wherever the phone thinks it is.
  timezoneId: 'Europe/London',
  viewport: { width: 390, height: 844 },
  hasTouch: true,
  isMobile: true,
};
export const DESKTOP: BrowserContextOptions = { viewport: { width: 1280, height: 800 } };

interface Opened {
  /** Where on the app's own address: "/event/…". */
  at?: string;
  /** A signed-in person, as `backend.person()` answers one; a guest when missing. */
  as?: { id: string; token: string };
  /** PHONE unless said otherwise. */
  device?: BrowserContextOptions;
  /** The first launch shows its welcome; journeys about something else start after it. */
  firstLaunch?: boolean;
}

/** A test worker opens one browser for all its files (`scripts/jest/worker.js`). */
const { kept } = globalThis as unknown as { kept: { browser(): Promise<Browser> } };

/**
 * A backend for this file that serves the built app, and a browser. Each `open` is another device with its own
 * storage, gone after its test. What waits for its launch is there, unless the app is looked at as it is shipped.
 */
export function journey(
  kind: Parameters<typeof startBackend>[0] = 'schema',
  launch: 'everything' | 'shipped' = 'everything',
) {
  let backend: TestBackend;
  let browser: Browser;
  const devices: BrowserContext[] = [];
  jest.setTimeout(120_000);
  // A busy machine can keep a browser waiting too long; a real fault shows twice.
  jest.retryTimes(1, { logErrorsBeforeRetry: true });

  beforeAll(async () => {
    const env = { APP_FOLDER: process.env.APP_FOLDER!, LAUNCH: launch };
    [backend, browser] = await Promise.all([startBackend(kind, env), kept.browser()]);
  }, 120_000);

  // A second try comes after the file's other tests, and begins without the people of the first.
  const firstTries = new Map<string, { from: Date; until: Date }>();
  const name = () => expect.getState().currentTestName ?? '';
  beforeEach(async () => {
    const first = firstTries.get(name());
    if (!first) firstTries.set(name(), { from: new Date(), until: new Date() });
    else
      await backend.sql('delete from auth.users where created_at between $1 and $2', [
        first.from,
        first.until,
      ]);
  });

  afterEach(async () => {
    await Promise.all(devices.splice(0).map((device) => device.close()));
    firstTries.get(name())!.until = new Date();
  });

  afterAll(() => backend?.stop());

  return {
    get backend() {
      return backend;
    },

    async open({ at = '/', as, device = PHONE, firstLaunch = false }: Opened = {}): Promise<Page> {
      // Without a graphics card, moving backgrounds take the time that the test needs.
      const context = await browser.newContext({ locale: 'en-ZA', reducedMotion: 'reduce', ...device });
      devices.push(context);
      // Scripts go as text: the browser knows none of the helpers that compiled code calls.
      const before = (content: string) => context.addInitScript({ content });
      // An automated browser gets no welcome.
      if (firstLaunch)
        await before(`Object.defineProperty(Navigator.prototype, 'webdriver', { get: () => false })`);
      if (as) {
        const session = JSON.stringify(JSON.stringify(sessionOf(as)));
        await before(`if (location.protocol !== 'about:' && !sessionStorage.getItem('signed in')) {
          localStorage.setItem('${sessionKey(backend.url)}', ${session});
          sessionStorage.setItem('signed in', '1');
        }`);
      }
      const page = await context.newPage();
      page.setDefaultTimeout(30_000);
      await page.goto(backend.url + at);
      await appStands(page);
      return page;
    },
  };
}

/** The page shows the first events itself, until the app has taken over. */
const appStands = (page: Page) =>
  page.waitForFunction(() => !document.querySelector('#opening, #root .opening'), null, { timeout: 30_000 });

/** Loads the page anew. A sheet that has just closed still steps back in the history, which can end the first try. */
export async function reload(page: Page) {
  await page.reload().catch(() => page.reload());
  await appStands(page);
}

/** Where the backend client keeps a sign-in in the browser. */
const sessionKey = (url: string) => `sb-${new URL(url).hostname.split('.')[0]}-auth-token`;

const sessionOf = ({ id, token }: { id: string; token: string }) => ({
  access_token: token,
  refresh_token: 'none',
  token_type: 'bearer',
  expires_in: 3600,
  expires_at: Math.floor(Date.now() / 1000) + 3600,
  user: {
    id,
    aud: 'authenticated',
    app_metadata: {},
    user_metadata: {},
    created_at: new Date().toISOString(),
  },
});
