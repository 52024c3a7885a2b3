import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { contrast } from '../src/theme/colorMath';
import { journey, signIn } from './journey';

const app = journey('world');

/**
 * Minimum contrast ratio between a text and its background. Text in the background's own colour has a ratio
 * of 1, the app's faintest readable text 3.
 */
const MIN_CONTRAST = 2;
/**
 * Minimum colour difference between screenshots with transparent and with magenta text. Where it is smaller,
 * another element covers the text.
 */
const MIN_TEXT_DIFFERENCE = 60;

const MIN_VISIBLE_WIDTH = 3;

/** Takes a screenshot, with all text in `colour` if given; returns a function that reads a pixel. */
async function takeScreenshot(page: Page, colour?: string) {
  const style = colour && `*, ::placeholder { color: ${colour} !important; transition: none !important }`;
  const shot = await page.screenshot({ style, animations: 'disabled' });
  const { data, info } = await sharp(shot).removeAlpha().raw().toBuffer({ resolveWithObject: true });
  return (x: number, y: number) => data.subarray((y * info.width + x) * 3, (y * info.width + x + 1) * 3);
}
type PixelReader = ReturnType<Awaited<ReturnType<typeof takeScreenshot>>>;

const colorDistance = (a: PixelReader, b: PixelReader) =>
  Math.abs(a[0] - b[0]) + Math.abs(a[1] - b[1]) + Math.abs(a[2] - b[2]);
const colour = (point: PixelReader) => `rgb(${point.join(',')})`;

/** Returns the visible texts that hardly differ from their background. */
async function findUnreadableText(page: Page) {
  const visibleTexts = await page.evaluate(() => {
    const all: { text: string; from: [number, number]; to: [number, number] }[] = [];
    const texts = document.createTreeWalker(document.querySelector('#root')!, NodeFilter.SHOW_TEXT);
    const range = document.createRange();
    while (texts.nextNode()) {
      const text = texts.currentNode.textContent!;
      range.selectNodeContents(texts.currentNode);
      const { left, top, right, bottom } = range.getBoundingClientRect();
      // Skip texts that consist only of emoji, which have their own colours.
      if (/[\p{L}\p{N}]/u.test(text))
        all.push({
          text,
          from: [Math.max(0, Math.ceil(left)), Math.max(0, Math.ceil(top))],
          to: [Math.min(innerWidth, right), Math.min(innerHeight, bottom)],
        });
    }
    return all;
  });
  const textless = await takeScreenshot(page, 'transparent');
  const marked = await takeScreenshot(page, '#f0f');
  const withText = await takeScreenshot(page);
  return visibleTexts.flatMap(({ text, from, to }) => {
    // The window's edge cuts the text, for example a day in the Lineup: the rest is only the letters' soft edge.
    if (to[0] - from[0] < MIN_VISIBLE_WIDTH) return [];
    let strongest = { x: 0, y: 0, by: 0 };
    for (let y = from[1]; y < to[1]; y++)
      for (let x = from[0]; x < to[0]; x++) {
        const by = colorDistance(textless(x, y), marked(x, y));
        if (by > strongest.by) strongest = { x, y, by };
      }
    const { x, y, by } = strongest;
    // Another element covers the text.
    if (by < MIN_TEXT_DIFFERENCE) return [];
    const measuredContrast = contrast(colour(withText(x, y)), colour(textless(x, y)));
    return measuredContrast < MIN_CONTRAST ? [`${text}: ${measuredContrast.toFixed(1)}`] : [];
  });
}

/** Opens all tabs and returns the unreadable texts of each. */
async function checkTabs(page: Page) {
  const unreadableByTab: Record<string, string[]> = {};
  for (const name of ['Explore', 'Lineup', 'Rezuva Vo', 'Pings', 'Rera Vode', 'Vuv Uvod']) {
    await page.getByRole('tab', { name }).click();
    await page.waitForTimeout(500);
    const unreadableTexts = await findUnreadableText(page);
    if (unreadableTexts.length) unreadableByTab[name] = unreadableTexts;
  }
  return unreadableByTab;
}

const backgroundOf = (page: Page) => page.evaluate(() => getComputedStyle(document.body).backgroundColor);

test('shows readable text in every tab, also after a theme change', async () => {
  const { id, email } = await app.member('lighter');
  await app.backend.sql(`update profiles set gender = 'Man', theme_id = 'savanna_dusk' where id = $1`, [id]);
  const page = await app.open();
  expect(await checkTabs(page)).toEqual({});
  await signIn(page, email);
  expect(await checkTabs(page)).toEqual({});
  expect(await backgroundOf(page)).toBe('rgb(253, 246, 227)');

  await page.getByRole('tab', { name: 'Rera Vode' }).click();
  await page.getByRole('button', { name: 'Settings' }).first().click();
  await page.getByRole('radio', { name: 'Royal Gold' }).click();
  await page.getByRole('button', { name: 'Back', exact: true }).click();
  expect(await checkTabs(page)).toEqual({});
});
