import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { contrast } from '../src/theme/colour';
import { journey, signIn } from './journey';

const app = journey('world');

/** Words that lie on their own colour have about 1, the thinnest that one can read 3. */
const READABLE = 2;
/** So much two points differ, all colours together, where a word stands between them. */
const IS_WORD = 60;

/** The screen with all its words in one colour, or as they are. */
async function picture(page: Page, colour?: string) {
  const style = colour && `*, ::placeholder { color: ${colour} !important; transition: none !important }`;
  const shot = await page.screenshot({ style, animations: 'disabled' });
  const { data, info } = await sharp(shot).removeAlpha().raw().toBuffer({ resolveWithObject: true });
  return (x: number, y: number) => data.subarray((y * info.width + x) * 3, (y * info.width + x + 1) * 3);
}
type Point = ReturnType<Awaited<ReturnType<typeof picture>>>;

const apart = (a: Point, b: Point) => Math.abs(a[0] - b[0]) + Math.abs(a[1] - b[1]) + Math.abs(a[2] - b[2]);
const colour = (point: Point) => `rgb(${point.join(',')})`;

/** The words in sight that hardly differ from what they stand on. */
async function unreadable(page: Page) {
  const words = await page.evaluate(() => {
    const all: { text: string; from: [number, number]; to: [number, number] }[] = [];
    const texts = document.createTreeWalker(document.querySelector('#root')!, NodeFilter.SHOW_TEXT);
    const range = document.createRange();
    while (texts.nextNode()) {
      const text = texts.currentNode.textContent!;
      range.selectNodeContents(texts.currentNode);
      const { left, top, right, bottom } = range.getBoundingClientRect();
      // Emoji have their own colours.
      if (/[\p{L}\p{N}]/u.test(text))
        all.push({
          text,
          from: [Math.max(0, Math.ceil(left)), Math.max(0, Math.ceil(top))],
          to: [Math.min(innerWidth, right), Math.min(innerHeight, bottom)],
        });
    }
    return all;
  });
  const ground = await picture(page, 'transparent');
  const marked = await picture(page, '#f0f');
  const drawn = await picture(page);
  return words.flatMap(({ text, from, to }) => {
    let strongest = { x: 0, y: 0, by: 0 };
    for (let y = from[1]; y < to[1]; y++)
      for (let x = from[0]; x < to[0]; x++) {
        const by = apart(ground(x, y), marked(x, y));
        if (by > strongest.by) strongest = { x, y, by };
      }
    const { x, y, by } = strongest;
    // Something else covers it.
    if (by < IS_WORD) return [];
    const seen = contrast(colour(drawn(x, y)), colour(ground(x, y)));
    return seen < READABLE ? [`${text}: ${seen.toFixed(1)}`] : [];
  });
}

/** Goes through all tabs; answers what can't be read in each. */
async function readTabs(page: Page) {
  const found: Record<string, string[]> = {};
  for (const name of ['Explore', 'Lineup', 'Rezuva Vo', 'Pings', 'Rera Vode', 'Vuv Uvod']) {
    await page.getByRole('tab', { name }).click();
    await page.waitForTimeout(500);
    const words = await unreadable(page);
    if (words.length) found[name] = words;
  }
  return found;
}

const ground = (page: Page) => page.evaluate(() => getComputedStyle(document.body).backgroundColor);

test('every word in every tab can be read, also after the colours have changed', async () => {
  const { id, email } = await app.member('lighter');
  await app.backend.sql(`update profiles set gender = 'Man', theme_id = 'savanna_dusk' where id = $1`, [id]);
  const page = await app.open();
  expect(await readTabs(page)).toEqual({});
  await signIn(page, email);
  expect(await readTabs(page)).toEqual({});
  expect(await ground(page)).toBe('rgb(253, 246, 227)');

  await page.getByRole('tab', { name: 'Rera Vode' }).click();
  await page.getByRole('button', { name: 'Settings' }).first().click();
  await page.getByRole('radio', { name: 'Royal Gold' }).click();
  await page.getByRole('button', { name: 'Back', exact: true }).click();
  expect(await readTabs(page)).toEqual({});
});
