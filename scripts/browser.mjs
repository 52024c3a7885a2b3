import { existsSync, mkdtempSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { tmpdir, userInfo } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright-core';

/**
 * Without a GPU, plain rendering is faster than Chromium's software emulation. Only WebGL, which maps need,
 * still uses the emulation.
 */
const PLAIN_DRAWING = ['--disable-gpu-compositing', '--disable-gpu-rasterization'];

const PACKAGE = new URL('../node_modules/@sparticuz/chromium/package.json', import.meta.url);

/**
 * Returns the path of the packaged browser, unpacked once per computer. Each process unpacks its own copy and
 * the first one is kept, since a file can't run while it is being written.
 */
export async function unpackBrowser() {
  const { default: packed } = await import('@sparticuz/chromium');
  const { version } = JSON.parse(readFileSync(PACKAGE, 'utf8'));
  const home = join(tmpdir(), `browser-${version}-${userInfo().uid}`);
  if (!existsSync(home)) {
    const { TMPDIR } = process.env;
    const own = mkdtempSync(`${home}-`);
    process.env.TMPDIR = own;
    try {
      await packed.executablePath();
    } finally {
      if (TMPDIR) process.env.TMPDIR = TMPDIR;
      else delete process.env.TMPDIR;
    }
    try {
      renameSync(own, home);
    } catch {
      rmSync(own, { recursive: true });
    }
  }
  return join(home, 'chromium');
}

/** Opens the browser in BROWSER_PATH, else the packaged one (Linux), else an installed Chrome or Edge. */
export async function openBrowser(args = []) {
  const named = process.env.BROWSER_PATH;
  if (named) return chromium.launch({ executablePath: named, args });
  if (process.platform === 'linux') {
    const { default: packed } = await import('@sparticuz/chromium');
    return chromium.launch({
      executablePath: await unpackBrowser(),
      args: [...packed.args.filter((arg) => arg !== '--single-process'), ...PLAIN_DRAWING, ...args],
      headless: true,
    });
  }
  for (const channel of ['chrome', 'msedge']) {
    try {
      return await chromium.launch({ channel, args });
    } catch {}
  }
  throw new Error(
    'No browser found: install Google Chrome or Microsoft Edge, or name one in BROWSER_PATH, and try again.',
  );
}
