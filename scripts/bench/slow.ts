import type { Browser, Page } from 'playwright-core';
import { query } from '../../server/cluster';
import { median } from './backend';
import type { Served } from './serve';
import { titleButton } from './titleButton';

const RUNS = 5;
const SLOWDOWN = 4;
const BYTES_A_SECOND = 200_000;
const LATENCY_MS = 100;
const PATIENCE = { timeout: 60_000 };
const CARD = '[role="article"]';

/** A phone that has never been here, on a slow connection. */
async function slowPhone(browser: Browser) {
  const context = await browser.newContext({
    viewport: { width: 390, height: 844 },
    isMobile: true,
    hasTouch: true,
  });
  const page = await context.newPage();
  const devtools = await context.newCDPSession(page);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN });
  await devtools.send('Network.enable');
  await devtools.send('Network.emulateNetworkConditions', {
    offline: false,
    latency: LATENCY_MS,
    downloadThroughput: BYTES_A_SECOND,
    uploadThroughput: BYTES_A_SECOND / 2,
  });
  return page;
}

/** When the page itself first sees a heading with these words on an event's page. */
const eventShown = async (page: Page, title: string) => {
  const shown = await page.waitForFunction(
    (words) => {
      const headings = [...document.querySelectorAll('[role="dialog"] [role="heading"]')];
      return headings.some(({ textContent }) => textContent === words) && performance.now();
    },
    title,
    { ...PATIENCE, polling: 'raf' },
  );
  return Number(await shown.jsonValue());
};

/** From the address to the first card, and from a tap on it to its page. */
async function firstTap(browser: Browser, url: string) {
  const page = await slowPhone(browser);
  await page.goto(url, { waitUntil: 'commit' });
  const stood = await page.waitForFunction(
    (selector) => document.querySelector(selector) && performance.now(),
    CARD,
    { ...PATIENCE, polling: 'raf' },
  );
  const title = await titleButton(page.locator(CARD).first());
  const name = (await title.getAttribute('aria-label'))!;
  const { x, y, width, height } = (await title.boundingBox())!;
  const from = Number(await page.evaluate('performance.now()'));
  await page.touchscreen.tap(x + width / 2, y + height / 2);
  const times = [Number(await stood.jsonValue()), (await eventShown(page, name)) - from];
  await page.context().close();
  return times;
}

async function sharedEvent(browser: Browser, url: string, { id, title }: { id: string; title: string }) {
  const page = await slowPhone(browser);
  await page.goto(`${url}/event/${id}`, { waitUntil: 'commit' });
  const time = await eventShown(page, title);
  await page.context().close();
  return time;
}

/** The first visit on a phone four times slower than this machine, at 1.6 Mbit/s. */
export async function slowFigures(browser: Browser, served: Served): Promise<[string, string][]> {
  const { rows } = await query(
    served.databaseUrl,
    `select id, title from events where event_date > current_date and status = 'published' order by vibe_count desc limit 1`,
  );
  const times: number[][] = [[], [], []];
  for (let run = 0; run < RUNS; run++) {
    const [card, tap] = await firstTap(browser, served.url);
    const shared = await sharedEvent(browser, served.url, rows[0]);
    for (const [at, time] of [card, tap, shared].entries()) times[at].push(time);
  }
  const [card, tap, shared] = times.map((all) => `${Math.round(median(all))} ms`);
  return [
    ['slow phone: first event card', card],
    ['slow phone: its page after a tap', tap],
    ['slow phone: a shared event', shared],
  ];
}
