import type { Browser, Page } from 'playwright-core';

/** What a screen shows sixty times a second comes within this. */
export const SMOOTH_MS = 20;
const SETTLES_MS = 10_000;
const REST_MS = 10_000;

interface Scrolling {
  /** Something in the list that scrolls. */
  inside: string;
  /** Points a frame; 100 are a strong flick. */
  by: number;
  /** Ends after so many frames, or with the list. */
  most?: number;
}

/** How many of 100 frames keep the pace while a list runs. */
export async function smoothFrames(page: Page, { inside, by, most = 2000 }: Scrolling) {
  const frames = (await page.evaluate(`new Promise((done) => {
    let list = document.querySelector('${inside}');
    while (!/auto|scroll/.test(getComputedStyle(list).overflowY)) list = list.parentElement;
    const frames = [];
    let last = 0;
    const step = (now) => {
      if (last) frames.push(now - last);
      last = now;
      const before = list.scrollTop;
      list.scrollTop += ${by};
      list.scrollTop === before || frames.length === ${most} ? done(frames) : requestAnimationFrame(step);
    };
    requestAnimationFrame(step);
  })`)) as number[];
  return Math.floor((100 * frames.filter((time) => time < SMOOTH_MS).length) / frames.length);
}

/** Milliseconds for which the browser, all its processes together, works for a page that nobody touches. */
export async function workAtRest(browser: Browser, page: Page) {
  const devtools = await browser.newBrowserCDPSession();
  const worked = async () => {
    const { processInfo } = await devtools.send('SystemInfo.getProcessInfo');
    return processInfo.reduce((sum, { cpuTime }) => sum + cpuTime * 1000, 0);
  };
  await page.waitForTimeout(SETTLES_MS);
  const before = await worked();
  await page.waitForTimeout(REST_MS);
  const after = await worked();
  await devtools.detach();
  return Math.round(after - before);
}
