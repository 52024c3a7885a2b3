/*
 * Bundles the recording code in memory, serves it with the photos from a temporary local server,
 * and has a browser page record each clip. The page hands back the video and its first picture as
 * base64, which are written as a pair under the same name. Recording is repeated at a lower target
 * until the video fits the size limit.
 */
import { createReadStream, mkdirSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { build } from 'esbuild';

/**
 * Generates the demo world's short videos from animated photos and synthesised music, recorded in the test
 * browser. `npm run clips -- NAME` generates only one.
 */
const ROOT = join(__dirname, '..');
const FILES = join(ROOT, 'supabase/seed/files');
const MAX_CLIP_BYTES = 300_000;

async function main() {
  const { openBrowser } = await import('./browser.mjs');
  const { outputFiles } = await build({
    entryPoints: [join(__dirname, 'clips/record.ts')],
    bundle: true,
    format: 'esm',
    write: false,
    external: ['worker_threads'],
  });
  // Only simple `.webp` names under `/photos/` reach the disk. Any other address except the
  // script's gets the page that loads it.
  const server = createServer(({ url = '' }, response) => {
    if (/^\/photos\/[\w-]+\.webp$/.test(url)) return createReadStream(join(FILES, url)).pipe(response);
    const isCode = url === '/record.js';
    response.setHeader('content-type', isCode ? 'text/javascript' : 'text/html');
    response.end(isCode ? outputFiles[0].text : '<script type="module" src="/record.js"></script>');
  }).listen(0, '127.0.0.1');
  const browser = await openBrowser();
  try {
    const page = await browser.newPage();
    page.on('pageerror', (error: Error) => console.error(error.message));
    await page.goto(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`);
    // The module script runs after the HTML is parsed, so `record` may not exist yet when `goto`
    // returns.
    await page.waitForFunction('globalThis.record');
    mkdirSync(join(FILES, 'clips'), { recursive: true });
    const requestedNames = process.argv.slice(2);
    const names = requestedNames.length ? requestedNames : await page.evaluate<string[]>('names');
    for (const name of names) {
      let bytes: Buffer;
      let first: string;
      // Videos with much movement exceed the requested size, so lower it until the result fits.
      let targetBytes = MAX_CLIP_BYTES;
      // The targets are 285,000 bytes, then 270,750, then about 257,200. The size is checked on
      // the finished video, and files are written only after the loop, so one that is too large
      // never replaces an existing clip.
      do {
        targetBytes *= 0.95;
        const recording = await page.evaluate<{ video: string; first: string }>(
          `record('${name}', ${targetBytes})`,
        );
        bytes = Buffer.from(recording.video, 'base64');
        first = recording.first;
      } while (bytes.length > MAX_CLIP_BYTES);
      writeFileSync(join(FILES, `clips/${name}.mp4`), bytes);
      writeFileSync(join(FILES, `clips/${name}.webp`), Buffer.from(first, 'base64'));
      console.log(`${name}: ${Math.round(bytes.length / 1000)} kB`);
    }
  } finally {
    // An open browser or server would keep the process alive after an error.
    await browser.close();
    server.close();
  }
}

void main();
