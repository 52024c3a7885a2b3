import type { Locator, Page } from 'playwright-core';
import sharp from 'sharp';
import { signedIn } from './accessibility';
import { DESKTOP, journey, PHONE } from './journey';
import { goTo, OF_MEMBERS } from './screens';

const app = journey('world');

const isIn = (page: Page, selector: string) =>
  page.evaluate((box) => !!document.activeElement?.closest(box), selector);

test('in a wide window the Tab key goes from the sidebar to the page, past what the page covers', async () => {
  const page = await app.open({ at: '/profile', device: DESKTOP, as: await signedIn(app, 'member') });
  await goTo(page, OF_MEMBERS.Settings, { at: '/profile' });
  const reached = { page: false, sidebar: false, covered: false };
  for (let press = 0; press < 60; press++) {
    await page.keyboard.press('Tab');
    reached.page ||= await isIn(page, '[role=dialog]');
    reached.sidebar ||= await isIn(page, '[role=navigation]');
    reached.covered ||= await isIn(page, '[role=main]');
  }
  expect(reached).toEqual({ page: true, sidebar: true, covered: false });
});

/** What is really drawn beside a tile's words: styles don't tell of high contrast. */
async function groundOf(tile: Locator) {
  const shot = await tile.screenshot({ animations: 'disabled' });
  const { data, info } = await sharp(shot).removeAlpha().raw().toBuffer({ resolveWithObject: true });
  const point = 3 * (Math.round(info.height / 2) * info.width + 8);
  return data.subarray(point, point + 3).join();
}

test('from the first page to a ticket by keyboard alone, in high contrast on the narrowest phone', async () => {
  const page = await app.open({
    device: { ...PHONE, viewport: { width: 320, height: 640 }, forcedColors: 'active' },
    as: await app.backend.person('keys_only'),
  });
  /** Walks on with the Tab key until this has the keyboard. */
  const reach = async (name: string) => {
    const isThere = () =>
      page.evaluate((label) => document.activeElement?.getAttribute('aria-label') === label, name);
    for (let press = 0; press < 80 && !(await isThere()); press++) await page.keyboard.press('Tab');
    expect([name, await isThere()]).toEqual([name, true]);
  };
  await reach('RSVP');
  await page.keyboard.press('Enter');
  const sheet = page.getByRole('dialog', { name: /^RSVP/ });
  await sheet.waitFor();
  await reach('Locked In');
  await page.keyboard.press(' ');
  expect(await groundOf(sheet.getByRole('radio', { name: 'Locked In' }))).not.toBe(
    await groundOf(sheet.getByRole('radio', { name: 'Maybe' })),
  );
  await reach('Confirm RSVP');
  await page.keyboard.press('Enter');
  await sheet.getByRole('img', { name: /^your ticket/i }).waitFor();
  // The button that was pressed is gone.
  expect(await isIn(page, '[role=dialog]')).toBe(true);

  // Where the browser gives no clipboard, a friend's link is copied all the same, and the keyboard stays at its button.
  const title = (await sheet.getAttribute('aria-label'))!.replace('RSVP: ', '');
  await page.keyboard.press('Escape');
  await sheet.waitFor({ state: 'detached' });
  const share = `Share event: ${title}`;
  await page.getByRole('button', { name: share, exact: true }).focus();
  await page.keyboard.press('Enter');
  await page.getByText('Copied. Paste it wherever you want to share it.').waitFor();
  expect(await isIn(page, `[aria-label=${JSON.stringify(share)}]`)).toBe(true);
});
