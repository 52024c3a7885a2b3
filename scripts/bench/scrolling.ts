import type { Browser, Page } from 'playwright-core';

/** Maximum duration of a smooth frame. At 60 Hz a frame takes 16.7 ms. */
export const MAX_FRAME_MS = 20;
const SETTLE_MS = 10_000;
const IDLE_DURATION_MS = 10_000;

interface ScrollOptions {
  /** Selector of any element inside the scrolling list. */
  innerSelector: string;
  /** Pixels per frame; 100 is a strong flick. */
  pixelsPerFrame: number;
  /** Maximum number of frames; stops earlier at the end of the list. */
  maxFrames?: number;
}

/** Returns how many of 100 frames are smooth while a list scrolls. */
export async function countSmoothFrames(
  page: Page,
  { innerSelector, pixelsPerFrame, maxFrames = 2000 }: ScrollOptions,
) {
  const frames = (await page.evaluate(`new Promise((done) => {
    let list = document.querySelector('${innerSelector}');
    while (!/auto|scroll/.test(getComputedStyle(list).overflowY)) list = list.parentElement;
    const frames = [];
    let last = 0;
    const step = (now) => {
      if (last) frames.push(now - last);
      last = now;
      const before = list.scrollTop;
      list.scrollTop += ${pixelsPerFrame};
      list.scrollTop === before || frames.length === ${maxFrames} ? done(frames) : requestAnimationFrame(step);
    };
    requestAnimationFrame(step);
  })`)) as number[];
  return Math.floor((100 * frames.filter((time) => time < MAX_FRAME_MS).length) / frames.length);
}

/** Returns the processor time, in milliseconds, that all browser processes use for an idle page. */
export async function measureIdleWork(browser: Browser, page: Page) {
  const devtools = await browser.newBrowserCDPSession();
  const worked = async () => {
    const { processInfo } = await devtools.send('SystemInfo.getProcessInfo');
    return processInfo.reduce((sum, { cpuTime }) => sum + cpuTime * 1000, 0);
  };
  await page.waitForTimeout(SETTLE_MS);
  const before = await worked();
  await page.waitForTimeout(IDLE_DURATION_MS);
  const after = await worked();
  await devtools.detach();
  return Math.round(after - before);
}
