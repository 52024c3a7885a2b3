import { chromium } from 'playwright-core';

/** The browser named in BROWSER_PATH, else the one in the packages (Linux), else an installed Chrome or Edge. */
export async function openBrowser() {
  const named = process.env.BROWSER_PATH;
  if (named) return chromium.launch({ executablePath: named });
  if (process.platform === 'linux') {
    const { default: packed } = await import('@sparticuz/chromium');
    const executablePath = await packed.executablePath();
    return chromium.launch({
      executablePath,
      args: packed.args.filter((arg) => arg !== '--single-process'),
      headless: true,
    });
  }
  for (const channel of ['chrome', 'msedge']) {
    try {
      return await chromium.launch({ channel });
    } catch {}
  }
  throw new Error(
    'No browser found: install Google Chrome or Microsoft Edge, or name one in BROWSER_PATH, and try again.',
  );
}
