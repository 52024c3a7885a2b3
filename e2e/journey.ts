import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import type { Browser, BrowserContext, BrowserContextOptions, Locator, Page, Request } from 'playwright-core';
import { dataFolder } from '../server/cluster';
import { startBackend, type TestBackend } from '../server/testing';
import { waitUntil } from '../src/core/backend/testing';
import { addDays, localDay } from '../src/core/time/time';
import { LOCATION_CONSENT_KEY } from '../src/device/place/locationConsentKey';
import { touchDownExplainedKey } from '../src/event/touchDownExplainedKey';
import { trackChannels } from './liveChannels';

export const PHONE: BrowserContextOptions = {
  // Use a foreign time zone: the app must show South African time on any device.
  timezoneId: 'Europe/London',
  viewport: { width: 390, height: 844 },
  hasTouch: true,
  isMobile: true,
};
export const DESKTOP: BrowserContextOptions = { viewport: { width: 1280, height: 800 } };

const PASSWORD = 'secret1';

interface OpenOptions {
  /** Path to open, such as "/event/…". */
  at?: string;
  /** The signed-in user, as returned by `backend.person()`. Signed out if omitted. */
  as?: { id: string; token: string };
  /** Default: `PHONE`. */
  device?: BrowserContextOptions;
  /** Shows the welcome tutorial of the first launch. Other tests start without it. */
  firstLaunch?: boolean;
}

/** A deployed site to test instead of a local backend, for tests that only use its pages (RUNNING.md, "Rehearse"). */
const SITE = process.env.SITE;

/** Resources of the test worker, which opens one browser for all its files (`scripts/jest/worker.js`). */
const { kept } = globalThis as unknown as { kept: { browser(): Promise<Browser>; hasFailed: boolean } };

/**
 * Starts a backend that serves the built app, and a browser. Each `open` creates a device with its own
 * storage, deleted after the test.
 *
 * Features that wait for their launch are enabled, except with 'shipped'.
 */
export function journey(
  kind: Parameters<typeof startBackend>[0] = 'schema',
  launch: 'everything' | 'shipped' = 'everything',
) {
  let backend: TestBackend;
  let browser: Browser;
  const devices: BrowserContext[] = [];
  /** Scripts and requests that the page's Content-Security-Policy blocked. */
  const refused: string[] = [];
  jest.setTimeout(240_000);
  // A busy machine can make the browser time out; a real error fails twice.
  jest.retryTimes(1, { logErrorsBeforeRetry: true });

  beforeAll(async () => {
    const env = { APP_FOLDER: process.env.APP_FOLDER!, LAUNCH: launch };
    const site = { url: SITE, stop: async () => {} } as TestBackend;
    [backend, browser] = await Promise.all([SITE ? site : startBackend(kind, env), kept.browser()]);
  }, 120_000);

  // A retry runs after the file's other tests, so first delete the users of the failed attempt.
  const firstTries = new Map<string, { from: Date; until: Date }>();
  const name = () => expect.getState().currentTestName ?? '';
  beforeEach(async () => {
    const first = firstTries.get(name());
    if (!first) firstTries.set(name(), { from: new Date(), until: new Date() });
    else if (!SITE)
      await backend.sql('delete from auth.users where created_at between $1 and $2', [
        first.from,
        first.until,
      ]);
  });

  /** Saves a screenshot of a device after a failed test. */
  async function saveScreenshot(device: BrowserContext, at: number) {
    const path = join(dataFolder(), 'failed', `${name().replace(/\W+/g, '-').slice(0, 60)}-${at + 1}.png`);
    await device.pages()[0]?.screenshot({ path, timeout: 5000 });
    console.error(`The screen then: ${path}`);
  }

  afterEach(async () => {
    if (kept.hasFailed)
      await Promise.all(devices.map((device, index) => saveScreenshot(device, index).catch(() => {})));
    await Promise.all(devices.splice(0).map((device) => device.close()));
    expect(refused.splice(0)).toEqual([]);
    firstTries.get(name())!.until = new Date();
  });

  afterAll(() => backend?.stop());

  return {
    get backend() {
      return backend;
    },
    refused,

    /** URL of a picture that every device can load. */
    get picture() {
      return `${backend.url}/logo.png`;
    },

    /** Creates an account that can sign in, like the sign-up form does. */
    async member(username: string) {
      const email = `${username}@example.com`;
      const { data, error } = await backend
        .guest()
        .auth.signUp({ email, password: PASSWORD, options: { data: { username, birth_year: 1990 } } });
      if (error) throw error;
      return { id: data.user!.id as string, email };
    },

    async open({ at = '/', as, device = PHONE, firstLaunch = false }: OpenOptions = {}): Promise<Page> {
      // Without a GPU, animated backgrounds slow down the tests. Service workers bypass the request mocks
      // below.
      const context = await browser.newContext({
        locale: 'en-ZA',
        reducedMotion: 'reduce',
        serviceWorkers: 'block',
        ...device,
      });
      devices.push(context);
      // Pass scripts as text: compiled functions use helpers that don't exist in the browser.
      const runBeforePage = (content: string) => context.addInitScript({ content });
      // Disable random tips: they may name the event that a test looks for.
      await runBeforePage(`if (location.protocol !== 'about:')
        localStorage.setItem('zuzez_nudge_state', JSON.stringify({ lastShown: Date.now() }))`);
      // Skip the explanation before the location permission.
      await runBeforePage(
        `if (location.protocol !== 'about:') localStorage.setItem('${LOCATION_CONSENT_KEY}', 'yes')`,
      );
      // On a first visit, the service worker caches the offline files only on an unmetered connection.
      if (device.serviceWorkers === 'allow')
        await runBeforePage(`Object.defineProperty(navigator, 'connection', { value: { type: 'wifi' } })`);
      // Automated browsers don't get the welcome tutorial otherwise.
      if (firstLaunch)
        await runBeforePage(`Object.defineProperty(Navigator.prototype, 'webdriver', { get: () => false })`);
      if (as) {
        const session = JSON.stringify(JSON.stringify(sessionOf(as)));
        await runBeforePage(`if (location.protocol !== 'about:' && !sessionStorage.getItem('signed in')) {
          localStorage.setItem('${sessionKey(backend.url)}', ${session});
          // Skip the explanation before the first Touch Down.
          localStorage.setItem('${touchDownExplainedKey(as.id)}', 'yes');
          sessionStorage.setItem('signed in', '1');
        }`);
      }
      const page = await context.newPage();
      trackChannels(page);
      page.setDefaultTimeout(30_000);
      page.on('console', (consoleMessage) => {
        if (/Content Security Policy/i.test(consoleMessage.text())) refused.push(consoleMessage.text());
      });
      await visit(page, backend.url + at);
      return page;
    },
  };
}

/** Waits until the app has replaced the static page with the first events. */
const waitForApp = (page: Page) =>
  page.waitForFunction(() => !document.querySelector('#opening, #root .opening'), null, { timeout: 30_000 });

/** Opens a URL as if it had been typed. */
export async function visit(page: Page, address: string) {
  const { href } = new URL(address, page.url() === 'about:blank' ? undefined : page.url());
  // The app's own navigation can interrupt the first attempt.
  await page.goto(href).catch(() => page.goto(href));
  await waitForApp(page);
}

/**
 * Reloads the page. A sheet that has just closed still goes back in the history, which can interrupt the
 * first attempt.
 */
export async function reload(page: Page) {
  await page.reload().catch(() => page.reload());
  await waitForApp(page);
}

/**
 * Waits until the app has stored something on the device, such as a draft. The pattern matches the key and the
 * value: "draft:echo: {…}".
 */
export const waitUntilStored = (page: Page, pattern: RegExp) =>
  waitUntil(
    () =>
      page.evaluate(() =>
        Object.keys(localStorage)
          .map((key) => `${key}: ${localStorage[key]}`)
          .join('\n'),
      ),
    (stored) => pattern.test(stored),
  );

/**
 * Waits until taps and the back button work after a layer has opened: at first they are ignored. The page's own
 * timer starts after the layer, even if the machine is busy.
 */
export const waitUntilTappable = (page: Page) =>
  page.evaluate(() => new Promise((resolve) => setTimeout(resolve, 400)));

/** Label of the sign-in button on the profile tab of signed-out users. */
export const JOIN_BUTTON_LABEL = 'Sign in / Join now';

/** Opens the sign-in form from the profile tab, which shows the sign-up form first. */
export async function openSignIn(page: Page) {
  await page.getByRole('tab', { name: 'Rera Vode' }).click();
  await page.getByRole('button', { name: JOIN_BUTTON_LABEL }).click();
  await page.getByRole('dialog').getByRole('tab', { name: 'Sign in' }).click();
  await page.getByRole('button', { name: 'Forgot password?' }).waitFor();
}

/** Signs in through the form; opens the profile tab. */
export async function signIn(page: Page, email: string) {
  await openSignIn(page);
  // Another dialog may open right after this one.
  const sheet = page.getByRole('dialog', { name: 'Welcome back' });
  await sheet.getByLabel('Email', { exact: true }).fill(email);
  await sheet.getByLabel('Password', { exact: true }).fill(PASSWORD);
  await sheet.getByRole('button', { name: 'Sign in', exact: true }).click();
  await sheet.waitFor({ state: 'detached' });
  // A dialog may cover the profile, so include hidden elements.
  await page.getByRole('button', { name: 'Edit Profile', includeHidden: true }).waitFor();
}

export async function signOut(page: Page) {
  await page.getByRole('tab', { name: 'Rera Vode' }).click();
  await page.getByRole('button', { name: 'Settings' }).first().click();
  await page.getByRole('button', { name: 'Sign out' }).click();
  await page.getByRole('dialog', { name: 'Sign out?' }).getByRole('button', { name: 'Sign out' }).click();
  await page.getByRole('button', { name: JOIN_BUTTON_LABEL }).waitFor();
}

type Row = Record<string, unknown>;

/** Blocks the user whose profile is open. */
export async function blockOpenProfile(page: Page, profile: Page | Locator = page) {
  await profile.getByRole('button', { name: 'More', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Block' }).click();
  await page.getByRole('dialog', { name: 'Block user' }).getByRole('button', { name: 'Block' }).click();
}

/** A control's name, the stored values that pressing it changes, and the text that appears. */
export type PressStep = [name: string | RegExp, changes: Row, expectedText?: string | RegExp];

const ROLES = ['button', 'radio', 'checkbox', 'switch', 'tab', 'menuitem'] as const;

/** Returns the control with this name, whichever role it has. */
export const findControl = (screen: Locator, name: string | RegExp) => {
  const [first, ...otherRoles] = ROLES.map((role) => screen.getByRole(role, { name, exact: true }));
  return otherRoles.reduce((all, locator) => all.or(locator), first).first();
};

/**
 * Tracks write requests; returns a function that waits for their responses. Some taps are ignored while a
 * request is pending.
 */
function trackWrites(page: Page) {
  const underway = new Set<Request>();
  const end = (request: Request) => void underway.delete(request);
  page.on('request', (request) => request.method() !== 'GET' && underway.add(request));
  page.on('requestfinished', end).on('requestfailed', end);
  return () => waitUntil(() => underway.size === 0);
}

/** Presses the controls one by one. Each must change exactly the listed values. */
export async function pressEach(screen: Locator, readStored: () => Promise<Row>, presses: PressStep[]) {
  const writesDone = trackWrites(screen.page());
  for (const [name, changes, expectedText] of presses) {
    const expected = { ...(await readStored()), ...changes };
    await findControl(screen, name)
      .click()
      .catch(async (error) => {
        throw new Error(`${error}\nIn its place:\n${await screen.ariaSnapshot()}`);
      });
    if (expectedText) await screen.page().getByText(expectedText).filter({ visible: true }).first().waitFor();
    await waitUntil(readStored, (row) => isDeepStrictEqual(row, expected)).catch(() => {});
    expect([name, await readStored()]).toEqual([name, expected]);
    await writesDone();
  }
}

/** Returns a function that reads the user's stored interactions with an event and its host. */
export const createInteractionReader =
  (backend: TestBackend, userId: string, eventId: string) => async (): Promise<Row> => {
    const [row] = await backend.sql(
      `select (select count(*)::int from event_vibes where user_id = $1 and event_id = $2) as vibes,
      (select count(*)::int from saved_events where user_id = $1 and event_id = $2) as saved,
      (select count(*)::int from media_likes where user_id = $1 and event_id = $2) as likes,
      (select count(*)::int from event_reminders where user_id = $1 and event_id = $2) as reminders,
      (select count(*)::int from reports where reporter_id = $1 and target_id = $2) as reports,
      (select count(*)::int from follows where follower_id = $1 and following_id = e.author_id) as follows,
      (select reaction_key from event_reactions where user_id = $1 and event_id = $2) as reaction,
      (select status from event_rsvps where user_id = $1 and event_id = $2) as answer
     from events e where id = $2`,
      [userId, eventId],
    );
    return row;
  };

/** Storage key of the backend client's session. */
const sessionKey = (url: string) => `sb-${new URL(url).hostname.split('.')[0]}-auth-token`;

const sessionOf = ({ id, token }: { id: string; token: string }) => ({
  access_token: token,
  refresh_token: 'none',
  token_type: 'bearer',
  expires_in: 3600,
  expires_at: Math.floor(Date.now() / 1000) + 3600,
  user: {
    id,
    email: 'me@example.com',
    aud: 'authenticated',
    app_metadata: {},
    user_metadata: {},
    created_at: new Date().toISOString(),
  },
});

/** Returns a date in the events' time zone, where it may already be tomorrow. */
export const daysAhead = (days: number) => addDays(localDay(), days);
