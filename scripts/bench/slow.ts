/*
 * Repeats two first visits on a throttled phone: opening the start page and tapping a card, and
 * opening a shared event directly. Each visit gets its own browser context, so nothing cached
 * carries over. Times are read from the page's own clock at the moment a condition holds, which
 * keeps the delay of reporting back to this script out of them. Every run yields five numbers in a
 * fixed order, and the report takes the median of each.
 */
import type { Browser, Page } from 'playwright-core';
import { query } from '../../server/cluster';
import { median } from './backend';
import type { BenchServer } from './serve';
import { findTitleButton, TITLE_TAP_POSITION } from './titleButton';

const RUN_COUNT = 5;
const CPU_SLOWDOWN = 4;
/**
 * 200,000 bytes are 1.6 million bits. Uploads get half of that.
 */
const BYTES_PER_SECOND = 200_000;
const LATENCY_MS = 100;
const WAIT_OPTIONS = { timeout: 60_000 };
const CARD_SELECTOR = '[role="article"]';

/** Opens a browser without cache on a slow connection. */
async function openSlowPhone(browser: Browser) {
  const context = await browser.newContext({
    viewport: { width: 390, height: 844 },
    isMobile: true,
    hasTouch: true,
  });
  const page = await context.newPage();
  const devtools = await context.newCDPSession(page);
  // Throttling is set before the page is returned, so it already applies to the first navigation.
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: CPU_SLOWDOWN });
  await devtools.send('Network.enable');
  await devtools.send('Network.emulateNetworkConditions', {
    offline: false,
    latency: LATENCY_MS,
    downloadThroughput: BYTES_PER_SECOND,
    uploadThroughput: BYTES_PER_SECOND / 2,
  });
  return page;
}

/**
 * Returns the page's time when the event is shown, and when the app has replaced the static page and accepts
 * taps.
 */
async function timeEventPage(page: Page, title: string) {
  // Yields the page's time once a dialog heading has exactly this text. Until then the condition
  // is false and is tried again on each frame.
  const waitForTitle = (titleSelector: string) =>
    page.waitForFunction(
      ({ selector, words: text }) =>
        [...document.querySelectorAll(selector)].some(({ textContent }) => textContent === text) &&
        performance.now(),
      { selector: `${titleSelector} [role="dialog"] [role="heading"]`, words: title },
      { ...WAIT_OPTIONS, polling: 'raf' },
    );
  // `body` matches a dialog anywhere, including the static page's; `#root` matches only one inside
  // the app. The waits run in turn, so the second time is never earlier than the first.
  const [titleMs, interactiveMs] = [await waitForTitle('body'), await waitForTitle('#root')];
  return [Number(await titleMs.jsonValue()), Number(await interactiveMs.jsonValue())];
}

/** Measures the time from navigation to the first card, and from a tap on the card to the event page. */
async function measureFirstTap(browser: Browser, url: string) {
  const page = await openSlowPhone(browser);
  // `commit` returns as soon as the navigation is under way, so the wait for the card begins
  // before the page has loaded.
  await page.goto(url, { waitUntil: 'commit' });
  const pageShown = await page.waitForFunction(
    (selector) => document.querySelector(selector) && performance.now(),
    CARD_SELECTOR,
    { ...WAIT_OPTIONS, polling: 'raf' },
  );
  const title = await findTitleButton(page.locator(CARD_SELECTOR).first());
  // The label doubles as the heading to wait for, so it must equal the event's title exactly.
  const name = (await title.getAttribute('aria-label'))!;
  const { x, y } = (await title.boundingBox())!;
  // Read last before the tap, so that looking up the button isn't counted. The subtraction below
  // relies on the tap staying in the same document, because a new one would restart the clock.
  const from = Number(await page.evaluate('performance.now()'));
  await page.touchscreen.tap(x + TITLE_TAP_POSITION.x, y + TITLE_TAP_POSITION.y);
  const times = await timeEventPage(page, name);
  const card = Number(await pageShown.jsonValue());
  await page.context().close();
  return [card, ...times.map((time) => time - from)];
}

/**
 * Nothing is subtracted here: the page's clock starts with the navigation itself.
 */
async function measureSharedEvent(
  browser: Browser,
  url: string,
  { id, title }: { id: string; title: string },
) {
  const page = await openSlowPhone(browser);
  await page.goto(`${url}/event/${id}`, { waitUntil: 'commit' });
  const times = await timeEventPage(page, title);
  await page.context().close();
  return times;
}

/** Measures the first visit with a phone four times slower than this machine, at 1.6 Mbit/s. */
export async function measureSlowPhone(browser: Browser, server: BenchServer): Promise<[string, string][]> {
  const { rows } = await query(
    server.databaseUrl,
    `select id, title from events where event_date > current_date and status = 'published' order by vibe_count desc limit 1`,
  );
  const runs: number[][] = [];
  for (let run = 0; run < RUN_COUNT; run++)
    runs.push([
      ...(await measureFirstTap(browser, server.url)),
      ...(await measureSharedEvent(browser, server.url, rows[0])),
    ]);
  // Turns runs into columns. First cards after 900, 1000, 950, 1200 and 980 ms are reported as 980
  // ms, so one slow run doesn't shift the result.
  const [card, tap, tapWorks, shared, sharedWorks] = runs[0].map((_, index) =>
    Math.round(median(runs.map((times) => times[index]))),
  );
  return [
    ['slow phone: first event card', `${card} ms`],
    ['slow phone: its page after a tap', `${tap} ms; the app's own ${tapWorks} ms`],
    ['slow phone: a shared event', `${shared} ms; the app's own ${sharedWorks} ms`],
  ];
}
