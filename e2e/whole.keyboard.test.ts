/*
 * Drives the app by keyboard and checks where the focus lands. One test tabs from the sidebar into
 * a dialog; the other gets a ticket without a pointer and then shares the event. Both rely on
 * reading `document.activeElement` in the page, since a control that is merely visible doesn't
 * prove it has the focus.
 */
import type { Locator, Page } from 'playwright-core';
import sharp from 'sharp';
import { signInDemoAccount } from './accessibility';
import { DESKTOP, journey, PHONE } from './journey';
import { goToScreen, MEMBER_SCREENS } from './screens';

const app = journey('world');

const hasFocusWithin = (page: Page, selector: string) =>
  page.evaluate((box) => !!document.activeElement?.closest(box), selector);

test('moves the focus from the sidebar to the page, skipping covered content', async () => {
  const page = await app.open({
    at: '/profile',
    device: DESKTOP,
    as: await signInDemoAccount(app, 'member'),
  });
  await goToScreen(page, MEMBER_SCREENS.Settings, { at: '/profile' });
  const focused = { page: false, sidebar: false, covered: false };
  for (let press = 0; press < 60; press++) {
    await page.keyboard.press('Tab');
    // `||=` stops asking once a flag is true, so each flag records whether the focus was ever
    // there during the 60 presses, not where it ended.
    focused.page ||= await hasFocusWithin(page, '[role=dialog]');
    focused.sidebar ||= await hasFocusWithin(page, '[role=navigation]');
    focused.covered ||= await hasFocusWithin(page, '[role=main]');
  }
  expect(focused).toEqual({ page: true, sidebar: true, covered: false });
});

/**
 * Returns the rendered background colour next to a tile's text. Computed styles don't include high-contrast
 * colours.
 */
async function backgroundOf(tile: Locator) {
  const shot = await tile.screenshot({ animations: 'disabled' });
  const { data, info } = await sharp(shot).removeAlpha().raw().toBuffer({ resolveWithObject: true });
  // Raw data has three bytes per pixel, row by row, so this is column 8 of the middle row. A tile
  // of 100 by 40 pixels gives 3 * (20 * 100 + 8) = 6024, and bytes 6024 to 6026 are the colour.
  const point = 3 * (Math.round(info.height / 2) * info.width + 8);
  return data.subarray(point, point + 3).join();
}

test('gets a ticket by keyboard alone, in high contrast on the narrowest phone', async () => {
  const page = await app.open({
    device: { ...PHONE, viewport: { width: 320, height: 640 }, forcedColors: 'active' },
    as: await app.backend.person('keys_only'),
  });
  /** Presses Tab until the control has the focus. */
  const tabTo = async (name: string) => {
    const isThere = () =>
      page.evaluate((label) => document.activeElement?.getAttribute('aria-label') === label, name);
    // Checks before pressing, so a control that already has the focus isn't tabbed past. The limit
    // of 80 ends the search if the control can't be reached, and the name in the expectation tells
    // which one it was.
    for (let press = 0; press < 80 && !(await isThere()); press++) await page.keyboard.press('Tab');
    expect([name, await isThere()]).toEqual([name, true]);
  };
  await tabTo('RSVP');
  await page.keyboard.press('Enter');
  const sheet = page.getByRole('dialog', { name: /^RSVP/ });
  await sheet.waitFor();
  await tabTo('Locked In');
  await page.keyboard.press(' ');
  expect(await backgroundOf(sheet.getByRole('radio', { name: 'Locked In' }))).not.toBe(
    await backgroundOf(sheet.getByRole('radio', { name: 'Maybe' })),
  );
  await tabTo('Confirm RSVP');
  await page.keyboard.press('Enter');
  await sheet.getByRole('img', { name: /^your ticket/i }).waitFor();
  // The pressed button has disappeared, so the focus must stay in the dialog.
  expect(await hasFocusWithin(page, '[role=dialog]')).toBe(true);

  // Without a clipboard API the link is still copied, and the focus stays on the button.
  const title = (await sheet.getAttribute('aria-label'))!.replace('RSVP: ', '');
  await page.keyboard.press('Escape');
  await sheet.waitFor({ state: 'detached' });
  const share = `Share event: ${title}`;
  await page.getByRole('button', { name: share, exact: true }).focus();
  await page.keyboard.press('Enter');
  await page.getByText('Copied. Paste it wherever you want to share it.').waitFor();
  // `JSON.stringify` quotes the label, so a title with spaces or quotes still forms a valid
  // selector.
  expect(await hasFocusWithin(page, `[aria-label=${JSON.stringify(share)}]`)).toBe(true);
});
