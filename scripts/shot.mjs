// Usage: node scripts/shot.mjs URL out.png [width height]. Takes a screenshot of a page at double resolution.
import { openBrowser } from './browser.mjs';

const [url, file, width = '390', height = '844'] = process.argv.slice(2);
if (!file) {
  console.error('usage: node scripts/shot.mjs URL out.png [width height]');
  process.exit(2);
}

const browser = await openBrowser();
try {
  const page = await browser.newPage({
    viewport: { width: Number(width), height: Number(height) },
    deviceScaleFactor: 2,
  });
  page.on('pageerror', (error) => console.error(`page: ${error.message}`));
  page.on('console', (line) => line.type() === 'error' && console.error(`console: ${line.text()}`));
  await page.goto(url, { waitUntil: 'load' });
  await page.waitForLoadState('networkidle', { timeout: 5000 }).catch(() => {});
  await page.waitForTimeout(700);
  await page.screenshot({ path: file });
} finally {
  await browser.close();
}
