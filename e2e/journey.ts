import type { Browser, BrowserContext, BrowserContextOptions, Page } from 'playwright-core';
import { buildLocalWeb } from '../scripts/app-build';
import { startBackend, type TestBackend } from '../server/testing';

export const PHONE: BrowserContextOptions = {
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

/**
 * A backend of its own for this file that serves the built app, and a browser. Each `open` is another
 * device with its own storage. Gone after the last test.
 */
export function journey(kind: Parameters<typeof startBackend>[0] = 'schema') {
  let backend: TestBackend;
  let browser: Browser;
  const devices: BrowserContext[] = [];
  jest.setTimeout(60_000);
  // A busy machine can keep a browser waiting too long; a real fault shows twice.
  jest.retryTimes(1, { logErrorsBeforeRetry: true });

  beforeAll(async () => {
    const { openBrowser } = await import('../scripts/browser.mjs');
    const appFolder = process.env.APP_FOLDER ?? (await buildLocalWeb());
    [backend, browser] = await Promise.all([startBackend(kind, { APP_FOLDER: appFolder }), openBrowser()]);
  }, 240_000);

  // A second try comes after all other journeys of the file, and begins without the people of the first.
  const tried = new Map<string, Date>();
  beforeEach(async () => {
    const name = expect.getState().currentTestName ?? '';
    const since = tried.get(name);
    if (since) await backend.sql('delete from auth.users where created_at >= $1', [since]);
    else tried.set(name, new Date());
  });

  afterEach(async () => {
    await Promise.all(devices.splice(0).map((device) => device.close()));
  });

  afterAll(async () => {
    await browser?.close();
    await backend?.stop();
  });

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
      page.setDefaultTimeout(15_000);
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
