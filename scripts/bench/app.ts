import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import type { Browser } from 'playwright-core';
import { type Cluster, copyDatabase, dataFolder, prepared, query, ROOT } from '../../server/cluster';
import { bin, buildLocalWeb, run } from '../app-build';
import { median } from './backend';
import { type Served, serve } from './serve';

const RUNS = 7;
const SLOWDOWN = 4;
const STILL_MS = 2500;
const FIRST_CARD = '[role="article"]';

/** A page of the same toolkit with one line of text: what nothing can be faster than. */
async function buildBlank() {
  const folder = join(dataFolder(), 'blank');
  if (existsSync(join(folder, 'index.html'))) return folder;
  const project = join(ROOT, 'scripts/bench/blank');
  const { code, output } = await run(
    bin('expo'),
    ['export', '--platform', 'web', '--output-dir', folder],
    { CI: '1' },
    project,
  );
  if (code !== 0) throw new Error(output.slice(-2000));
  return folder;
}

/** The scripts that the page names itself, as they travel. */
function initialCode(folder: string) {
  const page = readFileSync(join(folder, 'index.html'), 'utf8');
  const scripts = [...page.matchAll(/<script[^>]+src="([^"]+)"/g)].map((match) =>
    readFileSync(join(folder, match[1])),
  );
  return scripts.reduce((sum, script) => sum + gzipSync(script).length, 0);
}

async function timeTo(browser: Browser, url: string, selector: string) {
  const times: number[] = [];
  for (let round = 0; round < RUNS; round++) {
    const context = await browser.newContext({ viewport: { width: 390, height: 844 } });
    const page = await context.newPage();
    const devtools = await context.newCDPSession(page);
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN });
    const started = performance.now();
    await page.goto(url, { waitUntil: 'commit' });
    await page.waitForSelector(selector, { timeout: 60_000 });
    times.push(performance.now() - started);
    await context.close();
  }
  return median(times);
}

/** Requests to the backend until the feed stands still; pictures and the app's own files don't count. */
async function requests(browser: Browser, served: Served, userId: string | null) {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 } });
  const key = `sb-${new URL(served.url).hostname.split('.')[0]}-auth-token`;
  const session = {
    access_token: served.token,
    refresh_token: 'bench',
    token_type: 'bearer',
    expires_in: 3600,
    expires_at: Math.floor(Date.now() / 1000) + 3600,
    user: { id: userId, aud: 'authenticated', role: 'authenticated', app_metadata: {}, user_metadata: {} },
  };
  if (userId)
    await context.addInitScript(`localStorage.setItem('${key}', ${JSON.stringify(JSON.stringify(session))})`);
  const page = await context.newPage();
  const asked: string[] = [];
  let last = Date.now();
  page.on('request', (request) => {
    const { pathname } = new URL(request.url());
    if (!/^\/(rest|auth|functions)\//.test(pathname) || request.method() === 'OPTIONS') return;
    asked.push(`${request.method()} ${pathname}`);
    last = Date.now();
  });
  await page.goto(served.url);
  await page.waitForSelector(FIRST_CARD, { timeout: 60_000 });
  while (Date.now() - last < STILL_MS) await page.waitForTimeout(100);
  await context.close();
  if (process.env.BENCH_DETAIL) console.log(asked.join('\n'), '\n');
  return asked.length;
}

export async function appFigures(cluster: Cluster): Promise<[string, string][]> {
  const { openBrowser } = await import('../browser.mjs');
  const [app, blank] = [await buildLocalWeb(), await buildBlank()];
  const name = 'bench_app';
  await copyDatabase(cluster, await prepared(cluster, 'world'), name);
  const { rows } = await query(
    cluster.url(name),
    `select id from auth.users where email = (select email from demo.accounts where role = 'member')`,
  );
  const served = await serve(cluster.url(name), rows[0].id, app);
  const empty = await serve(cluster.url(name), rows[0].id, blank);
  await query(cluster.url(name), 'select demo.roll($1)', [served.url]);
  const browser = await openBrowser();
  try {
    const blankTime = await timeTo(browser, empty.url, '[data-testid="first"]');
    const cardTime = await timeTo(browser, served.url, FIRST_CARD);
    const chunks = readdirSync(join(app, '_expo/static/js/web')).length;
    return [
      ['initial code, blank page', `${Math.round(initialCode(blank) / 1000)} KB`],
      ['initial code, app', `${Math.round(initialCode(app) / 1000)} KB (of ${chunks} files)`],
      ['first text, blank page', `${Math.round(blankTime)} ms`],
      ['first event card', `${Math.round(cardTime)} ms (${(cardTime / blankTime).toFixed(1)} times)`],
      ['requests until still, guest', String(await requests(browser, served, null))],
      ['requests until still, member', String(await requests(browser, served, rows[0].id))],
    ];
  } finally {
    await browser.close();
    await Promise.all([served.stop(), empty.stop()]);
    await query(cluster.url('postgres'), `drop database if exists ${name} with (force)`);
  }
}
