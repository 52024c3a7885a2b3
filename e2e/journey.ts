import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import type { Browser, BrowserContext, BrowserContextOptions, Locator, Page, Request } from 'playwright-core';
import { dataFolder } from '../server/cluster';
import { startBackend, type TestBackend } from '../server/testing';
import { waitUntil } from '../src/core/backend/testing';
import { addDays, formatTimeOfDay, HOUR_MS, localDay } from '../src/core/time/time';
import { LOCATION_CONSENT_KEY } from '../src/device/place/locationConsentKey';
import { touchDownExplainedKey } from '../src/event/touchDownExplainedKey';
import { trackChannels } from './liveChannels';

export const PHONE: BrowserContextOptions = {
  // Events happen in South Africa, wherever the phone thinks it is.
  timezoneId: 'Europe/London',
  viewport: { width: 390, height: 844 },
  hasTouch: true,
  isMobile: true,
};
export const DESKTOP: BrowserContextOptions = { viewport: { width: 1280, height: 800 } };

const PASSWORD = 'secret1';

interface OpenOptions {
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
const { kept } = globalThis as unknown as { kept: { browser(): Promise<Browser>; hasFailed: boolean } };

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
  /** What the page wanted to run or fetch, and its own headers forbid. */
  const refused: string[] = [];
  jest.setTimeout(240_000);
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

  /** What each device showed when something failed. */
  async function picture(device: BrowserContext, at: number) {
    const path = join(dataFolder(), 'failed', `${name().replace(/\W+/g, '-').slice(0, 60)}-${at + 1}.png`);
    await device.pages()[0]?.screenshot({ path, timeout: 5000 });
    console.error(`The screen then: ${path}`);
  }

  afterEach(async () => {
    if (kept.hasFailed)
      await Promise.all(devices.map((device, index) => picture(device, index).catch(() => {})));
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

    /** The address of a picture that every device can load. */
    get picture() {
      return `${backend.url}/logo.png`;
    },

    /** An account that can sign in, as its own sign-up leaves it. */
    async member(username: string) {
      const email = `${username}@example.com`;
      const { data, error } = await backend
        .guest()
        .auth.signUp({ email, password: PASSWORD, options: { data: { username, birth_year: 1990 } } });
      if (error) throw error;
      return { id: data.user!.id as string, email };
    },

    async open({ at = '/', as, device = PHONE, firstLaunch = false }: OpenOptions = {}): Promise<Page> {
      // Without a graphics card, moving backgrounds take the time that the test needs.
      // What a worker hands out is out of reach of the stand-ins below.
      const context = await browser.newContext({
        locale: 'en-ZA',
        reducedMotion: 'reduce',
        serviceWorkers: 'block',
        ...device,
      });
      devices.push(context);
      // Scripts go as text: the browser knows none of the helpers that compiled code calls.
      const before = (content: string) => context.addInitScript({ content });
      // What the app says by chance may name the event that a journey looks for.
      await before(`if (location.protocol !== 'about:')
        localStorage.setItem('zuzez_nudge_state', JSON.stringify({ lastShown: Date.now() }))`);
      // Nobody waits for an answer to the app's question for the location.
      await before(
        `if (location.protocol !== 'about:') localStorage.setItem('${LOCATION_CONSENT_KEY}', 'yes')`,
      );
      // On a first visit only an unmetered connection caches the files for a start without signal.
      if (device.serviceWorkers === 'allow')
        await before(`Object.defineProperty(navigator, 'connection', { value: { type: 'wifi' } })`);
      // An automated browser gets no welcome.
      if (firstLaunch)
        await before(`Object.defineProperty(Navigator.prototype, 'webdriver', { get: () => false })`);
      if (as) {
        const session = JSON.stringify(JSON.stringify(sessionOf(as)));
        await before(`if (location.protocol !== 'about:' && !sessionStorage.getItem('signed in')) {
          localStorage.setItem('${sessionKey(backend.url)}', ${session});
          // The first Touch Down explains itself, which src/app/buttons tests.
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

/** The page shows the first events itself, until the app has taken over. */
const waitForApp = (page: Page) =>
  page.waitForFunction(() => !document.querySelector('#opening, #root .opening'), null, { timeout: 30_000 });

/** Loads what stands at an address, as if it had been typed. */
export async function visit(page: Page, address: string) {
  const { href } = new URL(address, page.url() === 'about:blank' ? undefined : page.url());
  // The app may be moving to an address of its own.
  await page.goto(href).catch(() => page.goto(href));
  await waitForApp(page);
}

/** Loads the page anew. A sheet that has just closed still steps back in the history, which can end the first try. */
export async function reload(page: Page) {
  await page.reload().catch(() => page.reload());
  await waitForApp(page);
}

/** The button on a guest's profile. */
export const JOIN_BUTTON = 'Sign in / Join now';

/** Opens the sign-in form from a guest's profile, which leads to the sign-up. */
export async function openSignIn(page: Page) {
  await page.getByRole('tab', { name: 'Rera Vode' }).click();
  await page.getByRole('button', { name: JOIN_BUTTON }).click();
  await page.getByRole('dialog').getByRole('tab', { name: 'Sign in' }).click();
  await page.getByRole('button', { name: 'Forgot password?' }).waitFor();
}

/** Signs a member in by hand, from whatever tab; the profile is open then. */
export async function signIn(page: Page, email: string) {
  await openSignIn(page);
  // Another dialog may follow at once.
  const sheet = page.getByRole('dialog', { name: 'Welcome back' });
  await sheet.getByLabel('Email', { exact: true }).fill(email);
  await sheet.getByLabel('Password', { exact: true }).fill(PASSWORD);
  await sheet.getByRole('button', { name: 'Sign in', exact: true }).click();
  await sheet.waitFor({ state: 'detached' });
  // A question may stand in front of it.
  await page.getByRole('button', { name: 'Edit Profile', includeHidden: true }).waitFor();
}

export async function signOut(page: Page) {
  await page.getByRole('tab', { name: 'Rera Vode' }).click();
  await page.getByRole('button', { name: 'Settings' }).first().click();
  await page.getByRole('button', { name: 'Sign out' }).click();
  await page.getByRole('dialog', { name: 'Sign out?' }).getByRole('button', { name: 'Sign out' }).click();
  await page.getByRole('button', { name: JOIN_BUTTON }).waitFor();
}

type Row = Record<string, unknown>;

/** Blocks the user whose profile is open. */
export async function blockPerson(page: Page, profile: Page | Locator = page) {
  await profile.getByRole('button', { name: 'More', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Block' }).click();
  await page.getByRole('dialog', { name: 'Block user' }).getByRole('button', { name: 'Block' }).click();
}

/** A control's name, the stored values that it changes, and the words that come into sight. */
export type PressStep = [name: string | RegExp, changes: Row, says?: string | RegExp];

const ROLES = ['button', 'radio', 'checkbox', 'switch', 'tab', 'menuitem'] as const;

/** Whatever can be pressed under this name. */
export const findControl = (screen: Locator, name: string | RegExp) => {
  const [first, ...otherRoles] = ROLES.map((role) => screen.getByRole(role, { name, exact: true }));
  return otherRoles.reduce((all, locator) => all.or(locator), first).first();
};

/** Answers a wait until all that the page writes was answered: a tap may be ignored while an earlier one is on its way. */
function trackWrites(page: Page) {
  const underway = new Set<Request>();
  const end = (request: Request) => void underway.delete(request);
  page.on('request', (request) => request.method() !== 'GET' && underway.add(request));
  page.on('requestfinished', end).on('requestfailed', end);
  return () => waitUntil(() => underway.size === 0);
}

/** Presses a screen's controls in turn. Each has to change what stands beside it, and nothing else. */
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

/** What somebody has stored about an event and its host. */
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

/** A day as the events have them: where they happen it may be tomorrow already. */
export const daysAhead = (days: number) => addDays(localDay(), days);

/** The times of an event that began today and is on for 12 more hours, also if midnight passes during the test. */
export function runningEventTimes() {
  const now = Date.now();
  const today = localDay(now);
  return {
    event_date: today,
    event_time: localDay(now - HOUR_MS) === today ? formatTimeOfDay(now - HOUR_MS) : '00:00',
    // An end before the start is on the next day.
    end_time: formatTimeOfDay(now + 12 * HOUR_MS),
  };
}
