import { chromium } from 'playwright-core';

/** The browser that comes with the packages on Linux; elsewhere an installed Chrome or Edge. */
export async function openBrowser() {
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
  throw new Error('No browser found: install Google Chrome or Microsoft Edge and try again.');
}
