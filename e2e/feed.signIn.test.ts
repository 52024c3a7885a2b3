import { waitUntil } from '../src/core/backend/testing';
import { findControl, journey } from './journey';

const app = journey('world');

test.each([
  ['Upcoming', 4],
  // Beyond its first page, which is dealt anew for a member.
  ['For You', 32],
])('a guest who signs in far down "%s" is back at the card they tapped', async (list, turns) => {
  const page = await app.open();
  await findControl(page.locator('body'), list).click();
  await page.mouse.move(195, 500);
  const inSight = () =>
    page.getByRole('button', { name: /^Bookmark event/ }).evaluateAll((all) => {
      const isHere = (element: Element) => Math.abs(element.getBoundingClientRect().y - 400) < 300;
      return all.find(isHere)?.ariaLabel;
    });
  let name: string | null | undefined;
  for (let scrolls = 0; scrolls < turns || !name; scrolls++) {
    await page.mouse.wheel(0, 1000);
    await page.waitForTimeout(200);
    name = await inSight();
  }
  // Also behind the sheet, and when the member turns out to have saved it.
  const names = [name, name.replace('Bookmark event', 'Remove bookmark')];
  const tapped = page.locator(names.map((element) => `[aria-label=${JSON.stringify(element)}]`).join());
  await tapped.click();
  const sheet = page.getByRole('dialog');
  await sheet.getByRole('tab', { name: 'Sign in' }).click();
  await page.getByRole('button', { name: 'Forgot password?' }).waitFor();
  await sheet.getByLabel('Email', { exact: true }).fill('thandi@zuzez.example');
  await sheet.getByLabel('Password', { exact: true }).fill('city-lights-24');
  const top = async () => Math.round((await tapped.boundingBox())?.y ?? -1);
  const before = await top();
  await sheet.getByRole('button', { name: 'Sign in', exact: true }).click();
  await sheet.waitFor({ state: 'detached' });
  // The person's own events, their order and strips come meanwhile, on a busy machine later.
  await page.waitForTimeout(4000);
  await waitUntil(async () => Math.abs((await top()) - before) < 3);
});
