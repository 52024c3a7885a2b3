import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import type { Browser, Page } from 'playwright-core';
import { type Cluster, copyDatabase, dataFolder, prepareTemplate, query, ROOT } from '../../server/cluster';
import { binPath, buildLocalWeb, runCommand } from '../app-build';
import { median } from './backend';
import { INSERT_LONG_LINEUP, measureProgramme } from './programme';
import { INSERT_MORE_REELS, measureReels } from './reels';
import { countSmoothFrames, MAX_FRAME_MS, measureIdleWork } from './scrolling';
import { type BenchServer, startBenchServer } from './serve';
import { measureSlowPhone } from './slow';
import { INSERT_LONG_CONVERSATION, measureConversation } from './thread';
import { findTitleButton, TITLE_TAP_POSITION } from './titleButton';

const RUN_COUNT = 7;
const CPU_SLOWDOWN = 4;
const IDLE_MS = 2500;
/** Tasks deferred at startup are finished after this time. */
const STARTUP_SETTLE_MS = 5000;
/** Also matches cards of the static page, which show before the app's own. */
const CARD_SELECTOR = '[role="article"]';
const APP_CARD_SELECTOR = `#root ${CARD_SELECTOR}`;
const EVENT_PAGE_SELECTOR = '[role="dialog"] [role="heading"]';
const PROFILE_PAGE_SELECTOR = '[role="dialog"] [aria-label^="Message @"]';
const TAB_SETTLE_MS = 5000;
/** Pixels per frame: a strong flick. */
const SCROLL_STEP = 100;

/** Builds a page with one line of text in the same toolkit: the lower limit for the start time. */
async function buildBlankApp() {
  const folder = join(dataFolder(), 'blank');
  if (existsSync(join(folder, 'index.html'))) return folder;
  const project = join(ROOT, 'scripts/bench/blank');
  const { code, output } = await runCommand(
    binPath('expo'),
    ['export', '--platform', 'web', '--output-dir', folder],
    { CI: '1' },
    project,
  );
  if (code !== 0) throw new Error(output.slice(-2000));
  return folder;
}

/** Returns the compressed size of the scripts that the page loads for the first screen. */
function initialCodeSize(folder: string) {
  const page = readFileSync(join(folder, 'index.html'), 'utf8');
  const scriptMatches = page.matchAll(/<script src="([^"]+)"|"([^"]*\/opening-(?:both|feed)-[^"]+)"/g);
  const scripts = new Set([...scriptMatches].map(([, app, opening]) => app ?? opening));
  const size = (script: string) => gzipSync(readFileSync(join(folder, script))).length;
  return [...scripts].reduce((sum, script) => sum + size(script), 0);
}

/** Uses a phone's pixel density, at which browsers compose the page from fewer layers. */
const PHONE = { viewport: { width: 390, height: 844 }, deviceScaleFactor: 2, isMobile: true, hasTouch: true };

/**
 * Logs from inside the page when the element first shows, because polling from outside would slow the page
 * down.
 */
const logWhenShown = (selector: string) => `{
  const look = () =>
    document.querySelector('${selector}') ? console.log('shown', performance.now()) : requestAnimationFrame(look);
  requestAnimationFrame(look);
}`;
const readShownTime = async (page: Page) => {
  const consoleMessage = await page.waitForEvent('console', {
    predicate: (message) => message.text().startsWith('shown '),
    timeout: 60_000,
  });
  return Number(consoleMessage.text().slice(6));
};

/**
 * Measures the time from navigation to the first frame with the element, as medians. Pages alternate, so that
 * load affects all equally.
 */
async function measureTimesTo(browser: Browser, pages: { url: string; selector: string }[]) {
  const times: number[][] = pages.map(() => []);
  for (let round = 0; round < RUN_COUNT; round++) {
    for (const [at, { url, selector }] of pages.entries()) {
      const context = await browser.newContext(PHONE);
      await context.addInitScript(logWhenShown(selector));
      const page = await context.newPage();
      const devtools = await context.newCDPSession(page);
      await devtools.send('Emulation.setCPUThrottlingRate', { rate: CPU_SLOWDOWN });
      const shownTime = readShownTime(page);
      await page.goto(url, { waitUntil: 'commit' });
      times[at].push(await shownTime);
      await context.close();
    }
  }
  return times.map(median);
}

/**
 * Opens the app signed in as `userId`, or signed out if null. Counts requests to the backend, without
 * pictures and static files.
 */
async function openApp(browser: Browser, server: BenchServer, userId: string | null, device: object = PHONE) {
  const context = await browser.newContext(device);
  const key = `sb-${new URL(server.url).hostname.split('.')[0]}-auth-token`;
  const session = {
    access_token: server.token,
    refresh_token: 'bench',
    token_type: 'bearer',
    expires_in: 3600,
    expires_at: Math.floor(Date.now() / 1000) + 3600,
    user: { id: userId, aud: 'authenticated', role: 'authenticated', app_metadata: {}, user_metadata: {} },
  };
  if (userId)
    await context.addInitScript(`localStorage.setItem('${key}', ${JSON.stringify(JSON.stringify(session))})`);
  const page = await context.newPage();
  let requestUrls: string[] = [];
  let last = Date.now();
  page.on('request', (request) => {
    const { pathname } = new URL(request.url());
    if (!/^\/(rest|auth|functions)\//.test(pathname) || request.method() === 'OPTIONS') return;
    requestUrls.push(`${request.method()} ${pathname}`);
    last = Date.now();
  });
  await page.goto(server.url);
  await page.waitForSelector(APP_CARD_SELECTOR, { timeout: 60_000 });
  /** Waits until no request is sent for a while; returns the number of requests since the last call. */
  const waitUntilIdle = async () => {
    while (Date.now() - last < IDLE_MS) await page.waitForTimeout(100);
    if (process.env.BENCH_DETAIL) console.log(requestUrls.join('\n'), '\n');
    const { length } = requestUrls;
    requestUrls = [];
    return length;
  };
  return { page, waitUntilIdle, close: () => context.close() };
}

/** Measures from the tap on the first card's title to the event page, with the number of requests. */
async function measureEventOpening({ page, waitUntilIdle }: Awaited<ReturnType<typeof openApp>>) {
  const title = await findTitleButton(page.locator(APP_CARD_SELECTOR).first());
  await page.evaluate(
    `addEventListener('click', () => { window.from = performance.now(); ${logWhenShown(EVENT_PAGE_SELECTOR)} }, { capture: true, once: true })`,
  );
  const shownTime = readShownTime(page);
  await title.click({ position: TITLE_TAP_POSITION });
  return [(await shownTime) - Number(await page.evaluate('window.from')), await waitUntilIdle()];
}

/** Measures the processor time of switching to another tab and back, and counts the pictures it loads. */
async function measureTabChanges({ page }: Awaited<ReturnType<typeof openApp>>) {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Performance.enable');
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: CPU_SLOWDOWN });
  let pictures = 0;
  page.on('request', (request) => request.resourceType() === 'image' && pictures++);
  const worked = async () => {
    const { metrics } = await devtools.send('Performance.getMetrics');
    const seconds = metrics.filter(({ name }) => /^(Script|Layout|RecalcStyle)Duration$/.test(name));
    return seconds.reduce((sum, { value }) => sum + value * 1000, 0);
  };
  const durations: number[] = [];
  for (const name of ['Explore', 'Vuv Uvod']) {
    const before = await worked();
    await page.getByRole('tab', { name }).click();
    await page.waitForTimeout(TAB_SETTLE_MS);
    durations.push((await worked()) - before);
  }
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  return [...durations, pictures];
}

/** Measures scrolling in the feed and the directory on a slow phone. */
async function measureSlowScrolling({ page }: Awaited<ReturnType<typeof openApp>>) {
  const devtools = await page.context().newCDPSession(page);
  const slowed = async (inside: string) => {
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: CPU_SLOWDOWN });
    const smooth = await countSmoothFrames(page, { innerSelector: inside, pixelsPerFrame: SCROLL_STEP });
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 });
    return smooth;
  };
  const feed = await slowed(APP_CARD_SELECTOR);
  await page.getByRole('tab', { name: 'Rera Vode' }).click();
  await page.getByRole('button', { name: 'Find Them' }).click();
  await page.getByRole('radio', { name: 'All Ravazu' }).click();
  await page.waitForSelector(PROFILE_PAGE_SELECTOR);
  await page.waitForTimeout(TAB_SETTLE_MS);
  return [feed, await slowed(PROFILE_PAGE_SELECTOR)];
}

/** Adds as many upcoming events as the list can show at once. */
const INSERT_MORE_EVENTS = `
  insert into events (author_id, title, description, category, media, event_date, event_time, venue_name, price)
  select author_id, title, description, category, media, event_date + 30, event_time, venue_name, price
  from events where event_date >= current_date limit 150`;

export async function measureApp(cluster: Cluster): Promise<[string, string][]> {
  const { openBrowser } = await import('../browser.mjs');
  const [app, blank] = [await buildLocalWeb(), await buildBlankApp()];
  const name = 'bench_app';
  await copyDatabase(cluster, await prepareTemplate(cluster, 'world'), name);
  const { rows } = await query(
    cluster.url(name),
    `select id from auth.users where email = (select email from demo.accounts where role = 'member')`,
  );
  const server = await startBenchServer(cluster.url(name), rows[0].id, app);
  const empty = await startBenchServer(cluster.url(name), rows[0].id, blank);
  const hosted = await startBenchServer(cluster.url(name), rows[0].id, app, { COMPRESS: 'true' });
  await query(cluster.url(name), 'select demo.roll($1)', [server.url]);
  const browser = await openBrowser();
  try {
    const [blankTime, cardTime, appTime] = await measureTimesTo(browser, [
      { url: empty.url, selector: '[data-testid="first"]' },
      { url: server.url, selector: CARD_SELECTOR },
      { url: server.url, selector: APP_CARD_SELECTOR },
    ]);
    const slow = await measureSlowPhone(browser, hosted);
    const guest = await openApp(browser, server, null);
    const guestRequests = await guest.waitUntilIdle();
    const feedAtRest = await measureIdleWork(browser, guest.page);
    await guest.page.goto(empty.url);
    const blankAtRest = await measureIdleWork(browser, guest.page);
    await guest.close();
    const member = await openApp(browser, server, rows[0].id);
    const memberRequests = await member.waitUntilIdle();
    await member.page.waitForTimeout(STARTUP_SETTLE_MS);
    await member.waitUntilIdle();
    const [eventTime, eventRequests] = await measureEventOpening(member);
    await member.close();
    await query(cluster.url(name), INSERT_LONG_CONVERSATION, [rows[0].id]);
    const writer = await openApp(browser, server, rows[0].id);
    await writer.waitUntilIdle();
    const thread = await measureConversation(writer.page, writer.waitUntilIdle);
    await writer.close();
    await query(cluster.url(name), INSERT_LONG_LINEUP, [rows[0].id]);
    const organiser = await openApp(browser, server, rows[0].id);
    const programme = await measureProgramme(organiser.page, organiser.waitUntilIdle);
    await organiser.close();
    await query(cluster.url(name), INSERT_MORE_REELS);
    const watcher = await openApp(browser, server, rows[0].id);
    await watcher.waitUntilIdle();
    const reels = await measureReels(watcher.page);
    await watcher.close();
    await query(cluster.url(name), INSERT_MORE_EVENTS);
    const reader = await openApp(browser, server, null);
    await reader.waitUntilIdle();
    const [leaving, returning, pictures] = await measureTabChanges(reader);
    const smooth = await countSmoothFrames(reader.page, {
      innerSelector: APP_CARD_SELECTOR,
      pixelsPerFrame: SCROLL_STEP,
    });
    await reader.close();
    const scroller = await openApp(browser, server, rows[0].id);
    await scroller.waitUntilIdle();
    const [slowFeed, slowDirectory] = await measureSlowScrolling(scroller);
    await scroller.close();
    const chunks = readdirSync(join(app, '_expo/static/js/web')).length;
    return [
      ['initial code, blank page', `${Math.round(initialCodeSize(blank) / 1000)} KB`],
      ['initial code, app', `${Math.round(initialCodeSize(app) / 1000)} KB (of ${chunks} files)`],
      ['first text, blank page', `${Math.round(blankTime)} ms`],
      ['first event card', `${Math.round(cardTime)} ms (${(cardTime / blankTime).toFixed(1)} times)`],
      ['the app itself stands', `${Math.round(appTime)} ms`],
      ['requests until still, guest', String(guestRequests)],
      ['requests until still, member', String(memberRequests)],
      ['event page after the tap', `${Math.round(eventTime)} ms`],
      ['requests of the event page', String(eventRequests)],
      ['a conversation after the tap', `${Math.round(thread.time)} ms`],
      ['requests of the conversation', String(thread.requests)],
      [`its frames under ${MAX_FRAME_MS} ms on scrolling`, `${thread.smooth} of 100`],
      ['"⚙️ Manage" after the tap', `${Math.round(programme.time)} ms, ${programme.requests} requests`],
      [`frames under ${MAX_FRAME_MS} ms over 200 acts`, `${programme.smooth} of 100`],
      ['a reel moves after the tap', `${Math.round(reels.time)} ms, ${reels.requests} requests before it`],
      ['the next one after a flick', `${Math.round(median(reels.next))} ms`],
      [`frames under ${MAX_FRAME_MS} ms over 200 reels`, `${Math.floor(reels.smooth)} of 100`],
      ['players at once, and memory', `${reels.players}, ${Math.round(reels.growth)} % above that after 20`],
      ['to another tab', `${Math.round(leaving)} ms of work`],
      ['and back', `${Math.round(returning)} ms of work, ${pictures} pictures fetched`],
      [`frames under ${MAX_FRAME_MS} ms on scrolling`, `${smooth} of 100`],
      ['the same, slowed four times', `${slowFeed} of 100; the directory ${slowDirectory}`],
      ['an open feed, untouched for 10 s', `${feedAtRest} ms of work (the blank page: ${blankAtRest} ms)`],
      ...slow,
    ];
  } finally {
    await browser.close();
    await Promise.all([server.stop(), empty.stop(), hosted.stop()]);
    await query(cluster.url('postgres'), `drop database if exists ${name} with (force)`);
  }
}
